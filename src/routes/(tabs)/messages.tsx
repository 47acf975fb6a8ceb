export { default } from '@/features/chat/inbox/inbox-screen'
