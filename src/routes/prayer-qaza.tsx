export { default } from '@/features/faith/prayers/qaza-screen'
