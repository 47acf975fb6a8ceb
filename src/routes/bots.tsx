export { default } from '@/features/bots/makers/bots-screen'
