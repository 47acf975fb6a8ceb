export { default } from '@/features/habits/page/habit-screen'
