export { default } from '@/features/friends/book/friends-screen'
