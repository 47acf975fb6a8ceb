import { Redirect } from 'expo-router'

/** Where a browser sign-in comes back to. The link itself is dealt with at the root of the app; the person goes on. */
export const AuthCallback = () => <Redirect href="/" />
