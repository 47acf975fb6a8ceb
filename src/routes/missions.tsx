export { default } from '@/features/missions/missions-screen'
