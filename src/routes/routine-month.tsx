export { default } from '@/features/routines/month/month-screen'
