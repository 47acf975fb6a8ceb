export { default } from '@/features/journal/memories/memory-screen'
