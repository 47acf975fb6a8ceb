export { default } from '@/features/workouts/walks/walks-screen'
