import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { savedWhen } from '@/core/data/copies'
import { flushOutbox, isToldOf } from '@/core/data/outbox'
import { withAllInView } from '@/core/data/pages'
import { useOutbox } from '@/core/data/use-outbox'
import { dateWords } from '@/core/date-words'
import { useNow, useToday } from '@/core/day/use-today'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { go } from '@/ui/screen/navigation'
import { tap } from './haptics'
import { Icon, type IconName } from './icon'
import { Pressable } from './pressable'
import { RetryWord, useRetry } from './states'
import { useWithinPress } from './within-press'

const MOST_PAGES = 3

type SavedCopyProps = { savedAt: string; onRetry: () => Promise<unknown>; style?: StyleProp<ViewStyle> }

/** Says that the screen shows what the phone kept, and from when. */
export function SavedCopyNote({ savedAt, onRetry, style }: SavedCopyProps) {
  const palette = useTheme()
  const now = new Date(useNow())
  const { busy, retry } = useRetry(onRetry)
  return (
    <View aria-live="polite" style={[styles.row, style]}>
      <Icon name="cloud-offline-outline" size={18} color={palette.inkFaint} />
      <Text style={[styles.text, { color: palette.inkMid }]}>
        {`You're offline. This is what your phone saved ${savedWhen(savedAt, now)}.`}
      </Text>
      <RetryWord busy={busy} onPress={retry} />
    </View>
  )
}

/** Says how much waits on this phone to be sent, and which diary pages wait for a choice. */
export function WillSync({ uid, style }: { uid: string; style?: StyleProp<ViewStyle> }) {
  const { items, sending } = useOutbox(uid)
  const waiting = items.filter(isToldOf)
  const pages = items.filter((item) => item.held && item.kind === 'diary_page')
  if (waiting.length === 0 && pages.length === 0) return null
  return (
    <View style={[styles.block, style]}>
      {waiting.length > 0 && (
        <WaitingRow count={waiting.length} sending={sending} onPress={withAllInView(() => flushOutbox(uid))} />
      )}
      {pages.slice(0, MOST_PAGES).map(({ id, key }) => (
        <PageRow
          key={id}
          date={key}
          icon="git-compare-outline"
          said="also changed on another device"
          advice="Open it to choose which to keep."
        />
      ))}
    </View>
  )
}

function WaitingRow({ count, sending, onPress }: { count: number; sending: boolean; onPress: () => void }) {
  const palette = useTheme()
  const changes = count === 1 ? '1 change' : `${count} changes`
  const syncing = 'Syncing what you saved on this phone'
  return (
    <Pressable
      role="button"
      aria-label={sending ? syncing : `${changes} saved on this phone, will sync`}
      accessibilityHint="Tries to sync now"
      aria-busy={sending}
      disabled={sending}
      hitSlop={4}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Icon name="cloud-upload-outline" size={18} color={palette.inkFaint} />
      <Text style={[styles.text, { color: palette.inkMid }]}>
        {sending ? `${syncing}.` : `Saved on this phone. ${changes} will sync when you're back online.`}
      </Text>
      {sending ? (
        <ActivityIndicator size="small" color={palette.inkMid} />
      ) : (
        <Text style={[styles.action, { color: palette.actionSoftInk }]}>Sync now</Text>
      )}
    </Pressable>
  )
}

type PageRowProps = { date: string; icon: IconName; said: string; advice: string }

/** A diary page that waits for its writer. */
export function PageRow({ date, icon, said, advice }: PageRowProps) {
  const palette = useTheme()
  const day = useToday() === date ? 'today' : dateWords(date, 'longDay')
  const what = `Your page for ${day} ${said}`
  return (
    <Pressable
      role="button"
      aria-label={what}
      accessibilityHint="Opens the page"
      hitSlop={4}
      onPress={() => {
        tap()
        go(`/diary?date=${date}`)
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Icon name={icon} size={18} color={palette.inkFaint} />
      <Text style={[styles.text, { color: palette.inkMid }]}>{`${what}. ${advice}`}</Text>
      <Icon name="chevron-forward" size={16} color={palette.inkFaint} />
    </Pressable>
  )
}

/** Marks one line of a list as waiting. */
export function WillSyncTag() {
  const palette = useTheme()
  return (
    <View accessible={!useWithinPress()} aria-label="Saved on this phone, will sync" style={styles.tag}>
      <Icon name="cloud-upload-outline" size={13} color={palette.inkFaint} />
      <Text style={[styles.tagText, { color: palette.inkMid }]}>Will sync</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  pressed: { opacity: 0.6 },
  block: { gap: 12 },
  text: { flex: 1, fontSize: 13.5, lineHeight: 19 },
  action: { fontSize: 13.5, lineHeight: 19, fontWeight: '600' },
  tag: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  tagText: { fontSize: 11.5, lineHeight: 16, fontWeight: '600' },
})
