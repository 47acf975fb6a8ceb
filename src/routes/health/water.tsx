export { default } from '@/features/health/tools/water-screen'
