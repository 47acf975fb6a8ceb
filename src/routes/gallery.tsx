export { default } from '@/ui/gallery/gallery-screen'
