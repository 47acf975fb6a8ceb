export { default } from '@/features/writing/editor/write-screen'
