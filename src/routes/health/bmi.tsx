export { default } from '@/features/health/bmi/bmi-screen'
