export { default } from '@/features/bots/chat/bot-chat-screen'
