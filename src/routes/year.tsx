export { default } from '@/features/journal/year/year-screen'
