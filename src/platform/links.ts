import { addEventListener, getInitialURL, openURL } from 'expo-linking'

/** The link that opened the app, if one did. */
export const initialUrl = (): Promise<string | null> => getInitialURL()

export function onUrl(listener: (url: string) => void): () => void {
  const subscription = addEventListener('url', ({ url }) => listener(url))
  return () => subscription.remove()
}

/** Hands an address to the phone: a web page, a telephone number, a message. Rejects when nothing can open it. */
export const openUrl = async (url: string): Promise<void> => {
  await openURL(url)
}
