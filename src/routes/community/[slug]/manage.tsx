export { default } from '@/features/communities/moderation/manage-screen'
