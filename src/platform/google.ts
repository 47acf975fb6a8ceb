import { TurboModuleRegistry } from 'react-native'

type GoogleModule = typeof import('@react-native-google-signin/google-signin')

export type GoogleAnswer = { kind: 'token'; idToken: string | null } | { kind: 'cancelled' } | { kind: 'unavailable' }

let loading: Promise<GoogleModule | null> | undefined
let configured = false

/** A build may lack the module: that is found out once, and remembered for the run. */
function load(): Promise<GoogleModule | null> {
  loading ??= (async () => {
    try {
      if (!TurboModuleRegistry.get('RNGoogleSignin')) return null
      return await import('@react-native-google-signin/google-signin')
    } catch {
      return null
    }
  })()
  return loading
}

/** Asks for an ID token through the phone's own account sheet. */
export async function askGoogle(webClientId: string): Promise<GoogleAnswer> {
  const google = await load()
  if (!google) return { kind: 'unavailable' }
  const { GoogleSignin, isErrorWithCode, isSuccessResponse, statusCodes } = google
  try {
    if (!configured) GoogleSignin.configure({ webClientId })
    configured = true
    await GoogleSignin.hasPlayServices({ showPlayServicesUpdateDialog: true })
    const answer = await GoogleSignin.signIn()
    if (!isSuccessResponse(answer)) return { kind: 'cancelled' }
    // The account is needed for this one token only.
    GoogleSignin.signOut().catch(() => {})
    return { kind: 'token', idToken: answer.data.idToken }
  } catch (error) {
    const closed: string[] = [statusCodes.SIGN_IN_CANCELLED, statusCodes.IN_PROGRESS]
    return isErrorWithCode(error) && closed.includes(error.code) ? { kind: 'cancelled' } : { kind: 'unavailable' }
  }
}
