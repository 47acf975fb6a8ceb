export { default } from '@/features/staff/queue/queue-screen'
