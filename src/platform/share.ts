import { Share } from 'react-native'

/** Offers a text to the phone's share sheet. */
export async function shareText(message: string): Promise<'shared' | 'dismissed'> {
  const { action } = await Share.share({ message })
  return action === Share.sharedAction ? 'shared' : 'dismissed'
}
