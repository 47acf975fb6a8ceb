export { default } from '@/features/friends/page/friend-screen'
