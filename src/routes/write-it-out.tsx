export { default } from '@/features/writing/write-it-out/write-it-out-screen'
