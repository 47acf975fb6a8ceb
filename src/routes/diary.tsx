export { default } from '@/features/journal/diary/diary-screen'
