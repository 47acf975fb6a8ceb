export { default } from '@/features/routines/editor/editor-screen'
