export { default } from '@/features/food/day/food-screen'
