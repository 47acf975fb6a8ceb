export { Onboarding as default } from '@/features/accounts/onboarding/onboarding-screen'
