export { default } from '@/features/staff/second-step/second-step-screen'
