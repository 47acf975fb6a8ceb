import { MissingScreen } from '@/shell/missing-screen'

export { ErrorBoundary } from 'expo-router'
export { RootLayout as default } from '@/shell/root-layout'
export const unstable_settings = { screenErrorBoundary: MissingScreen }
