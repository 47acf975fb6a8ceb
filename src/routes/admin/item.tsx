export { default } from '@/features/staff/queue/item-screen'
