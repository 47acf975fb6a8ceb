export { Circles as default } from '@/features/circles/tab/circles-screen'
