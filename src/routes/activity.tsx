export { default } from '@/features/workouts/activity/activity-screen'
