export { AuthCallback as default } from '@/features/accounts/sign-in/auth-callback-screen'
