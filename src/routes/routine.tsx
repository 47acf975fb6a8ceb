export { default } from '@/features/routines/home/home-screen'
