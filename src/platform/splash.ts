import { hide, preventAutoHideAsync } from 'expo-splash-screen'

/** Keeps the phone's start picture up until `hideSplash`. */
export const holdSplash = () => void preventAutoHideAsync().catch(() => {})

export const hideSplash = () => hide()
