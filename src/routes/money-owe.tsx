export { default } from '@/features/money/owe/owe-screen'
