import { ONBOARDING_V2 } from '@/core/session/onboarding'
import { OnboardingFlow } from './onboarding-flow'
import { OnboardingV1 } from './onboarding-v1'

/** Greets whoever is new here. Today sends them. */
export const Onboarding = ONBOARDING_V2 ? OnboardingFlow : OnboardingV1
