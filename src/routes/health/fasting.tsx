export { default } from '@/features/health/tools/fasting-screen'
