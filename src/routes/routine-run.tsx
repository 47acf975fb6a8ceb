export { default } from '@/features/routines/run/run-screen'
