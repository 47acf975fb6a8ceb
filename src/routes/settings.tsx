export { Settings as default } from '@/features/accounts/settings/settings-screen'
