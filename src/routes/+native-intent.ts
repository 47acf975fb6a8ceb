export { redirectSystemPath } from '@/platform/new-start'
