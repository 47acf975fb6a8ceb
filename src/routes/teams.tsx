export { default } from '@/features/teams/list/teams-screen'
