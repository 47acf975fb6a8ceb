export { default } from '@/features/writing/desk/writing-screen'
