import { isDevice } from 'expo-device'
import { getExpoPushTokenAsync } from 'expo-notifications'

/** Emulators and browsers take no push messages. */
export const canReceivePush = isDevice

/** This phone's push token; null when the service gives none. */
export async function pushToken(projectId: string): Promise<string | null> {
  const { data } = await getExpoPushTokenAsync({ projectId })
  return data || null
}
