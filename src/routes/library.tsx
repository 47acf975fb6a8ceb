export { default } from '@/features/library/shelves/library-screen'
