import { useRef, useState } from 'react'
import { success, tap, warn } from '@/ui/haptics'
import { choosePicture, pickAvatar } from '../profile-store'

/**
 * A photo's way from the library to the server. The last choice counts: a photo that is still on its way when another
 * picture is chosen is dropped, and one that arrives after the answers were saved can still be asked for.
 */
export function usePhoto(uid: string, onPhoto: (url: string) => void, onFailed: () => void) {
  const [uploading, setUploading] = useState(false)
  const picking = useRef(false)
  const wanted = useRef<Promise<string | null> | null>(null)
  const isLast = useRef<() => boolean>(() => true)

  const pick = async () => {
    if (picking.current || !uid) return
    picking.current = true
    tap()
    let isSent = false
    const upload = pickAvatar(uid, () => {
      isSent = true
      wanted.current = upload
      isLast.current = choosePicture()
      setUploading(true)
    })
    const stored = await upload.then(
      (url) => ({ url }),
      () => null,
    )
    const isWanted = wanted.current === upload
    if (stored === null) {
      const isDropped = isSent && !(isWanted && isLast.current())
      if (isWanted) wanted.current = null
      if (!isDropped) {
        warn()
        onFailed()
      }
    } else if (stored.url && isWanted) {
      onPhoto(stored.url)
      success()
    }
    picking.current = false
    setUploading(false)
  }

  return {
    uploading,
    pick,
    drop: () => {
      wanted.current = null
    },
    /** The chosen photo's address once it is stored; null where there is none, or another picture was chosen since. */
    arrival: async () => {
      const url = await wanted.current?.catch(() => null)
      return url && isLast.current() ? url : null
    },
  }
}
