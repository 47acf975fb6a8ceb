export { default } from '@/features/letters/letters-screen'
