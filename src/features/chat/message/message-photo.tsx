import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { chatMediaFiles, chatMediaPath } from '@/core/files/chat-media'
import { LocalPicture } from '@/ui/local-picture'
import { PrivatePicture } from '@/ui/private-picture'
import { showAsFile } from './shown-as'

/** A photo on this phone, or a stored one. */
export type Photo = { uri: string } | { path: string }

export function photoOf({ file, mediaUrl }: { file?: { uri: string }; mediaUrl: string | null }): Photo | null {
  if (file) return { uri: file.uri }
  const path = chatMediaPath(mediaUrl)
  return path ? { path } : null
}

/** Another message's photo needs another `key`. */
export function MessagePhoto({ photo }: { photo: Photo }) {
  const here = 'uri' in photo ? photo.uri : null
  // What was sent from this phone stays as it is, while its stored twin would first have to come.
  const [local, setLocal] = useState(here)
  const [failedOnce, setFailedOnce] = useState('')
  if (here && here !== local) setLocal(here)
  if (local) return <LocalPicture uri={local} onGone={here ? undefined : () => setLocal(null)} style={styles.picture} />
  if (!('path' in photo)) return null
  const { path } = photo
  const fail = (isTried: boolean) => {
    const [broken, unsigned] = [`${path} broken`, `${path} unsigned`]
    // Without an address it wasn't tried, and its own "try again" stays.
    if (failedOnce === broken) return void (isTried && showAsFile(path))
    if (failedOnce === unsigned && !isTried) return
    // It may only have broken off on its way.
    chatMediaFiles.forget(path)
    setFailedOnce(isTried ? broken : unsigned)
  }
  return <PrivatePicture key={failedOnce} path={path} files={chatMediaFiles} onFailed={fail} style={styles.picture} />
}

const styles = StyleSheet.create({
  picture: { width: 200, height: 200, borderRadius: 14, overflow: 'hidden' },
})
