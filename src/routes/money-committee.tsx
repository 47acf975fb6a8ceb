export { default } from '@/features/money/committees/committee-screen'
