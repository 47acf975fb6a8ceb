export { default } from '@/features/communities/thread/new-post-screen'
