export { default } from '@/features/staff/records/log-screen'
