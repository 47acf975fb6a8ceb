export { default } from '@/features/plans/page/plan-screen'
