export { default } from '@/features/challenges/page/challenge-screen'
