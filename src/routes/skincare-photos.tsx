export { default } from '@/features/skincare/photos/photos-screen'
