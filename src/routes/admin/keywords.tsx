export { default } from '@/features/staff/records/words-screen'
