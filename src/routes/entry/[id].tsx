export { default } from '@/features/feed/entry/entry-screen'
