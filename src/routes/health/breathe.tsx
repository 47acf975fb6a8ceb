export { default } from '@/features/health/calm/breathe-screen'
