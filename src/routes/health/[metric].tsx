export { default } from '@/features/health/trend/trend-screen'
