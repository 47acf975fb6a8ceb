import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { chatMediaFiles } from '@/core/files/chat-media'
import { isRich } from '@/ui/emoji/rich-media'
import { RichMediaView } from '@/ui/emoji/rich-media-view'
import { PrivatePicture } from '@/ui/private-picture'

/** A thought's picture: a GIF, a sticker or somebody's photo, of which the phone keeps no copy. */
export function PostedPicture({ value, style }: { value: string; style?: StyleProp<ViewStyle> }) {
  if (isRich(value)) return <RichMediaView value={value} maxWidth={300} />
  return <PrivatePicture memoryOnly files={chatMediaFiles} path={value} style={[styles.photo, style]} />
}

const styles = StyleSheet.create({ photo: { height: 230, borderRadius: 12, marginTop: 10 } })
