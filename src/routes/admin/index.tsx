export { default } from '@/features/staff/console/console-screen'
