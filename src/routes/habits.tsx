export { default } from '@/features/habits/habits-screen'
