export { default } from '@/features/faith/ramadan/night-screen'
