export { default } from '@/features/friends/form/friend-form-screen'
