export { default } from '@/features/skincare/avoid/avoid-screen'
