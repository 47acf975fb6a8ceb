export { default } from '@/features/thoughts/thoughts-screen'
