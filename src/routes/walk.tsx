export { default } from '@/features/workouts/walks/walk-screen'
