export { default } from '@/features/money/month/money-screen'
