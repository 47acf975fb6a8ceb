export { Journal as default } from '@/features/journal/tab/journal-screen'
