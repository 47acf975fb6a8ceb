import { StyleSheet, View } from 'react-native'
import { within, withinOurs } from '@/core/cut-text'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Avatar } from '@/ui/avatar'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { ageOf, iconOf, isUncut, type NotificationItem, sentenceOf } from './notice-rules'

/** More where the person has chosen larger text: of that, fewer words stand on a line as well. */
const LINES = 3

type Props = {
  item: NotificationItem
  now: number
  /** Whether a tap opens something. */
  leads: boolean
  onPress: (item: NotificationItem) => void
}

export function NoticeRow({ item, now, leads, onPress }: Props) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const { actorName, isRead, metadata } = item
  const preview = typeof metadata.preview === 'string' ? metadata.preview.trim() : ''
  const isButton = leads || !isRead
  const said = sentenceOf(item, new Date(now))
  return (
    <PressableScale
      scaleTo={0.985}
      role={isButton ? 'button' : 'article'}
      focusable={isButton}
      onPress={() => onPress(item)}
      // What is read lies flat on the page, in the same place: nothing moves when it changes.
      style={[styles.row, !isRead && { backgroundColor: look.sheet, borderColor: look.line }]}
    >
      {!isRead && <View style={[styles.edge, { backgroundColor: look.amber }]} />}
      <Sign item={item} />
      <View style={styles.words}>
        <Text
          numberOfLines={isUncut(item.type) ? undefined : Math.ceil(LINES * fontScale ** 2)}
          style={face(look, 'regular', 15, { ...styles.sentence, color: inkOf(look, isRead) })}
        >
          {actorName && (
            <Text style={face(look, 'bold', 15, { color: inkOf(look, isRead) })}>{within(actorName)} </Text>
          )}
          {/* A reminder is in the person's own words. */}
          {item.type === 'reminder' ? said : withinOurs(said)}
        </Text>
        {preview !== '' && (
          <Text numberOfLines={1} style={face(look, 'regular', 14, { ...styles.preview, color: look.inkSoft })}>
            “{preview}”
          </Text>
        )}
      </View>
      <View style={styles.end}>
        <Text style={face(look, 'medium', 12.5, { ...styles.age, color: look.inkSoft })}>
          {ageOf(item.createdAt, now)}
        </Text>
        <View style={styles.mark}>
          {!isRead && <View role="img" aria-label="New" style={[styles.dot, { backgroundColor: look.amber }]} />}
          {isRead && leads && <Icon name="chevron-forward" size={14} color={look.inkFaint} />}
        </View>
      </View>
    </PressableScale>
  )
}

const inkOf = (look: NotebookLook, isRead: boolean) => (isRead ? look.inkSoft : look.ink)

/** Who caused the notice, with its kind on the corner; without a person the kind alone. */
function Sign({ item: { actorName, actorAvatarUrl, actorMark, type } }: { item: NotificationItem }) {
  const look = useNotebook()
  const colours = { backgroundColor: look.isNight ? look.raised : look.amberTint, borderColor: look.lineStrong }
  if (actorName === null) {
    return (
      <View aria-hidden style={[styles.sign, colours]}>
        <Icon name={iconOf(type)} size={19} color={look.amberText} />
      </View>
    )
  }
  return (
    <View aria-hidden>
      <Avatar url={actorAvatarUrl} mark={actorMark} name={actorName} size={SIGN} />
      <View style={[styles.badge, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}>
        <Icon name={iconOf(type)} size={11} color={look.amberText} />
      </View>
    </View>
  )
}

const SIGN = 42

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 13,
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: 16,
    overflow: 'hidden',
    paddingVertical: 11,
    paddingLeft: 14,
    paddingRight: 10,
    marginBottom: 6,
  },
  edge: { position: 'absolute', left: 0, top: 0, bottom: 0, width: 4 },
  sign: {
    width: SIGN,
    height: SIGN,
    borderRadius: SIGN / 2,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  badge: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1, minHeight: SIGN, justifyContent: 'center' },
  sentence: { lineHeight: 21 },
  preview: { fontStyle: 'italic', lineHeight: 20, marginTop: 2 },
  age: { lineHeight: 17 },
  end: { minHeight: SIGN, flexDirection: 'row', alignItems: 'center', gap: 5 },
  mark: { width: 14, alignItems: 'center' },
  dot: { width: 9, height: 9, borderRadius: 5 },
})
