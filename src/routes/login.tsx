export { Login as default } from '@/features/accounts/sign-in/sign-in-screen'
