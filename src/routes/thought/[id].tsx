export { default } from '@/features/thoughts/thought-screen'
