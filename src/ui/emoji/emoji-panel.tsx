import { Suspense } from 'react'
import { View } from 'react-native'
import { lazy } from '@/core/lazy'
import { useNotebook } from '@/core/look/notebook'
import type { PanelProps } from './panel/panel'

/** Fetches the panel and the names of all emoji ahead of the moment they are opened. */
export const prepareEmojiPanel = () => import('./panel/panel')

const Panel = lazy(prepareEmojiPanel)

/** The emoji keyboard. It comes with the names of two thousand emoji, so it is loaded when it is first shown. */
export function EmojiPanel({ height = 320, style, onPick }: PanelProps) {
  const look = useNotebook()
  return (
    <Suspense fallback={<View style={[{ height, backgroundColor: look.sheet }, style]} />}>
      <Panel height={height} style={style} onPick={onPick} />
    </Suspense>
  )
}
