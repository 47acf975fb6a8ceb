export { default } from '@/features/communities/thread/thread-screen'
