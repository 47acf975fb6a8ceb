export { DayPage as default } from '@/features/journal/day/day-screen'
