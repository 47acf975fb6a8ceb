export { default } from '@/features/money/entry/entry-screen'
