export { default } from '@/features/communities/list/communities-screen'
