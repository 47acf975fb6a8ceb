export { default } from '@/features/skincare/products/product-screen'
