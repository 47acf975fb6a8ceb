import { StyleSheet } from 'react-native'
import { chatMediaFiles, chatMediaPath } from '@/core/files/chat-media'
import { LocalPicture } from '@/ui/local-picture'
import { PrivatePicture } from '@/ui/private-picture'

/** A photo on this phone, or a stored one. */
export type Photo = { uri: string } | { path: string }

export function photoOf({ file, mediaUrl }: { file?: { uri: string }; mediaUrl: string | null }): Photo | null {
  if (file) return { uri: file.uri }
  const path = chatMediaPath(mediaUrl)
  return path ? { path } : null
}

export const MessagePhoto = ({ photo }: { photo: Photo }) =>
  'uri' in photo ? (
    <LocalPicture uri={photo.uri} style={styles.picture} />
  ) : (
    <PrivatePicture path={photo.path} files={chatMediaFiles} style={styles.picture} />
  )

const styles = StyleSheet.create({
  picture: { width: 200, height: 200, borderRadius: 14, overflow: 'hidden' },
})
