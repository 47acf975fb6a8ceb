export { default } from '@/features/plans/create/new-plan-screen'
