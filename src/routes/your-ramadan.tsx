export { default } from '@/features/faith/ramadan/your-ramadan-screen'
