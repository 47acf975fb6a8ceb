export { default } from '@/features/circles/joining/join-screen'
