export { default } from '@/features/plans/list/plans-screen'
