export { default } from '@/features/logbook/logbook-screen'
