export { default } from '@/features/journal/progress/progress-screen'
