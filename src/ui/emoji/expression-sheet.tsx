import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { tap } from '@/ui/haptics'
import { Sheet } from '@/ui/motion/bottom-sheet'
import { prepareEmojiPanel } from './emoji-panel'
import { ExpressionPicker, type Pane, paneHeight } from './expression-picker'
import { klipyReady } from './klipy'
import { GifPane, StickerPane } from './picture-panes'
import type { RichMedia } from './rich-media'

const HEIGHT = 360
const ALL: Pane[] = ['emoji', 'gifs', 'stickers']

type Props = {
  visible: boolean
  onClose: () => void
  onEmoji: (emoji: string) => void
  onPick: (media: RichMedia) => void
  allow?: Pane[]
}

/** What a composer opens to add an emoji, a GIF or a sticker. Emoji leave it open for more; the others close it. */
export function ExpressionSheet({ visible, onClose, onEmoji, onPick, allow = ALL }: Props) {
  const { bottom } = useSafeAreaInsets()
  const gifsReady = useGifsReady(visible)
  const withEmoji = allow.includes('emoji')

  useEffect(() => {
    if (withEmoji) prepareEmojiPanel().catch(() => {})
  }, [withEmoji])

  const pick = (media: RichMedia) => {
    tap()
    onPick(media)
    onClose()
  }
  const height = paneHeight(HEIGHT)
  return (
    <Sheet bare visible={visible} onClose={onClose}>
      <View style={{ paddingBottom: bottom + 6 }}>
        <ExpressionPicker
          height={HEIGHT}
          onEmoji={withEmoji ? onEmoji : undefined}
          gifs={allow.includes('gifs') && gifsReady && <GifPane height={height} onPick={pick} />}
          stickers={allow.includes('stickers') && <StickerPane height={height} onPick={pick} />}
        />
      </View>
    </Sheet>
  )
}

/** Whether there are GIFs. Asked at each opening; an answer that comes after the sheet has closed is for the next one. */
export function useGifsReady(visible: boolean): boolean {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    if (!visible) return
    let closed = false
    klipyReady().then((answer) => {
      if (!closed) setReady(answer)
    })
    return () => {
      closed = true
    }
  }, [visible])
  return ready
}
