export { default } from '@/features/faith/settings/faith-screen'
