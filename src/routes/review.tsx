export { default } from '@/features/review/screen/review-screen'
