import { Share } from 'react-native'

/** Offers a text to the phone's share sheet. The title is for whoever gets it as a mail or a file. */
export async function shareText(message: string, title?: string): Promise<'shared' | 'dismissed'> {
  const { action } = await Share.share({ message, title }, { dialogTitle: title, subject: title })
  return action === Share.sharedAction ? 'shared' : 'dismissed'
}
