export { default } from '@/features/teams/goal/goal-screen'
