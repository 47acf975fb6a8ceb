export { default } from '@/features/staff/records/health-screen'
