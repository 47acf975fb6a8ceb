export { default } from '@/features/challenges/pacts/page/pacts-screen'
