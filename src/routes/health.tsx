export { default } from '@/features/health/hub/hub-screen'
