export { default } from '@/features/notifications/inbox/notifications-screen'
