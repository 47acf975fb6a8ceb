export { default } from '@/features/library/item/item-screen'
