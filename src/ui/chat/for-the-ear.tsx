import { type ComponentProps, useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { font } from '@/core/look/notebook'
import { Text } from '@/core/look/text'

/** Words for whoever listens to a chat: those who look see by the place of a message who wrote it, and that it has come. */
export const ForTheEar = (props: ComponentProps<typeof Text>) => <Text {...props} style={styles.unseen} />

/** Longer than it is being told, nobody should come upon it once more. */
const TOLD_MS = 3000

type Props = {
  /** When the newest message of somebody else was written; empty while there is none. */
  newest: string
  /** Who wrote it, and what. */
  say: () => string
}

/** Tells of what comes while a chat is open. Another talk needs another `key`. */
export function Arrivals({ newest, say }: Props) {
  const [told, setTold] = useState({ newest, words: '' })
  if (newest > told.newest) {
    const said = say()
    // The same words once more are another message.
    setTold({ newest, words: said === told.words ? `${said}\u00A0` : said })
  }
  const { words } = told
  useEffect(() => {
    if (!words) return
    const timer = setTimeout(() => setTold((last) => ({ ...last, words: '' })), TOLD_MS)
    return () => clearTimeout(timer)
  }, [words])
  return <ForTheEar aria-live="polite">{words}</ForTheEar>
}

const styles = StyleSheet.create({
  unseen: {
    position: 'absolute',
    width: 1,
    height: 1,
    overflow: 'hidden',
    fontFamily: font.regular,
    fontSize: 1,
    color: 'transparent',
  },
})
