export { default } from '@/features/circles/page/circle-screen'
