export { default } from '@/features/communities/page/community-screen'
