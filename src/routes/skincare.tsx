export { default } from '@/features/skincare/home/home-screen'
