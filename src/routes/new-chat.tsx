export { default } from '@/features/chat/new/new-chat-screen'
