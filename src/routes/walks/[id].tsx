export { default } from '@/features/workouts/walks/walk-detail-screen'
