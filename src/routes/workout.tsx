export { default } from '@/features/workouts/log/workout-screen'
