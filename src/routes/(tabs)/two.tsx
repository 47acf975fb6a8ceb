export { default } from '@/features/feed/feed-screen'
