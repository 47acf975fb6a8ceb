export { default } from '@/features/health/why-screen'
