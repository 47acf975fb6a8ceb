import { useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, type TextStyle, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { showDialog } from '@/platform/dialog'
import { FormEnd } from './fields-shut'
import { Icon, type IconName } from './icon'
import { ART_FOR_ICON, type ArtKind, EmptyArt } from './motion/empty-art'
import { rise } from './motion/tokens'
import { PrintedButton } from './notebook/printed-button'
import { Pressable } from './pressable'

type EmptyProps = {
  icon: IconName
  title: string
  subtitle: string
  action?: { label: string; onPress: () => void }
  /** A drawing of its own; else the icon's, where it has one. */
  art?: ArtKind
}

/** What a list shows that has nothing in it yet. */
export function EmptyState({ icon, title, subtitle, action, art = ART_FOR_ICON[icon] }: EmptyProps) {
  const palette = useTheme()
  return (
    <View style={[styles.column, { paddingVertical: art ? 56 : 72 }]}>
      {art ? (
        <View style={styles.art}>
          <EmptyArt key={art} kind={art} />
        </View>
      ) : (
        <View style={[styles.circle, palette.shadow, { backgroundColor: palette.card, borderColor: palette.border }]}>
          <Icon name={icon} size={32} color={palette.action} />
        </View>
      )}
      <Animated.View entering={rise(2)} style={styles.words}>
        <Words title={title} subtitle={subtitle} />
        {action && <PrintedButton label={action.label} onPress={action.onPress} style={styles.button} />}
      </Animated.View>
    </View>
  )
}

function Words({ title, subtitle }: { title: string; subtitle: string }) {
  const palette = useTheme()
  return (
    <>
      <Text
        role="heading"
        aria-level={2}
        textBreakStrategy="balanced"
        style={[styles.title, balanced, { color: palette.ink }]}
      >
        {title}
      </Text>
      <Text textBreakStrategy="balanced" style={[styles.subtitle, balanced, { color: palette.inkMid }]}>
        {subtitle}
      </Text>
    </>
  )
}

type ErrorProps = {
  onRetry: () => unknown
  title?: string
  subtitle?: string
  /** One row, for a section of a screen. */
  compact?: boolean
}

/** Stands in place of content that couldn't be loaded. */
export function LoadError({ onRetry, title, subtitle, compact = false }: ErrorProps) {
  const tr = useT()
  const { busy, retry } = useRetry(onRetry)
  const heading = title ?? tr('load.title')
  if (compact) return <FailedRow title={heading} busy={busy} retry={retry} />
  return (
    <View aria-live="polite" style={[styles.column, { paddingVertical: 56 }]}>
      <View style={styles.art}>
        <EmptyArt kind="offline" />
      </View>
      <Animated.View entering={rise(2)} style={styles.words}>
        <Words title={heading} subtitle={subtitle ?? tr('load.sub')} />
        <FormEnd isOver>
          <PrintedButton label={tr('load.retry')} icon="refresh" loading={busy} onPress={retry} style={styles.button} />
        </FormEnd>
      </Animated.View>
    </View>
  )
}

function FailedRow({ title, busy, retry }: { title: string; busy: boolean; retry: () => void }) {
  const palette = useTheme()
  return (
    <View aria-live="polite" style={styles.row}>
      <Icon name="cloud-offline-outline" size={18} color={palette.inkFaint} />
      <Text style={[styles.rowText, { color: palette.inkMid }]}>{title.replace(/\.$/, '')}.</Text>
      <RetryWord busy={busy} onPress={retry} />
    </View>
  )
}

/** "Try again" as a word in a row, with a spinner in its place while it is tried. */
export function RetryWord({ busy, onPress }: { busy: boolean; onPress: () => void }) {
  const palette = useTheme()
  const tr = useT()
  return (
    <Pressable
      role="button"
      aria-label={tr('load.retry')}
      aria-busy={busy}
      disabled={busy}
      hitSlop={{ top: 13, bottom: 13, left: 10, right: 10 }}
      onPress={onPress}
    >
      {/* The word keeps its room, so that the text beside it doesn't wrap anew. */}
      <Text style={[styles.retry, { color: palette.actionSoftInk, opacity: busy ? 0 : 1 }]}>{tr('load.retry')}</Text>
      {busy && <ActivityIndicator size="small" color={palette.inkMid} style={StyleSheet.absoluteFill} />}
    </Pressable>
  )
}

/** Runs a retry once at a time. How it ended is for the screen to show. */
export function useRetry(onRetry: () => unknown) {
  const [busy, setBusy] = useState(false)
  const running = useRef(false)
  const retry = () => {
    if (running.current) return
    running.current = true
    setBusy(true)
    const done = () => {
      running.current = false
      setBusy(false)
    }
    new Promise((resolve) => resolve(onRetry())).then(done, done)
  }
  return { busy, retry }
}

/** Asks before something that can't be taken back. */
export function confirmAction(
  title: string,
  message: string,
  confirm: string,
  onConfirm: () => void,
  destructive = true,
): void {
  showDialog({
    title,
    message,
    buttons: [
      { text: 'Cancel', style: 'cancel' },
      { text: confirm, style: destructive ? 'destructive' : 'default', onPress: onConfirm },
    ],
  })
}

/** What `textBreakStrategy` is called in a browser. */
const balanced = { textWrap: 'balance' } as TextStyle

const styles = StyleSheet.create({
  column: { alignItems: 'center', paddingHorizontal: 32 },
  art: { marginBottom: 18 },
  circle: {
    width: 76,
    height: 76,
    borderRadius: 38,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: 20,
  },
  words: { alignItems: 'center', alignSelf: 'stretch' },
  title: { fontSize: 20, lineHeight: 25, fontWeight: '700', letterSpacing: -0.3, textAlign: 'center', marginBottom: 8 },
  subtitle: { fontSize: 14.5, lineHeight: 21, textAlign: 'center', maxWidth: 300 },
  button: { alignSelf: 'center', marginTop: 22 },
  // In half a screen's width the way out stands below the words.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10, rowGap: 4 },
  rowText: { flexGrow: 1, flexShrink: 1, flexBasis: 90, fontSize: 13.5, lineHeight: 19 },
  retry: { fontSize: 13.5, lineHeight: 19, fontWeight: '600' },
})
