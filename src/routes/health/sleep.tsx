export { default } from '@/features/health/sleep/sleep-screen'
