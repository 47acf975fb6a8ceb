export { default } from '@/features/teams/task/task-screen'
