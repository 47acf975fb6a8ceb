export { Licences as default } from '@/features/accounts/settings/licences/licences-screen'
