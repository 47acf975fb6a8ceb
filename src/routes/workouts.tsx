export { default } from '@/features/workouts/past/workouts-screen'
