import type { ComponentProps } from 'react'
import { EmojiPanel } from './emoji-panel'
import { LegacyEmojiPicker } from './legacy-picker'

/** Which picker screens embed: the panel with every emoji, or the small one over the app's own list. */
export const EMOJI_KIT: boolean = true

type Props = ComponentProps<typeof LegacyEmojiPicker>

export function EmojiPicker(props: Props) {
  return EMOJI_KIT ? <EmojiPanel onPick={props.onPick} style={props.style} /> : <LegacyEmojiPicker {...props} />
}
