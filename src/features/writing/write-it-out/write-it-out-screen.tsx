/*
 * Decides whether the page may be shown, then draws it according to its phase. The outer component
 * turns the route's mode into a known one and redirects where such pages can't be kept. The inner
 * one subscribes to a held page object, which owns words and state, so the screen itself only
 * opens it, asks for copies and leaves. Intro, timer and fields stand while writing, the card of
 * choices after that, and a closing card at the end.
 */
import { type Href, Redirect, useNavigation } from 'expo-router'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useHeld } from '@/core/data/use-held'
import { useNow } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { MIND_COPY_APPROVED } from '@/features/moods/mood-signal-rules'
import { onAppState } from '@/platform/app-state'
import { BackButton, Card, ProgressBar, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { hardDayDraftKey, writingFlagsReady } from '../hard-day/hard-day-store'
import { ChoosingCard } from './choosing-card'
import { PageFields } from './page-fields'
import { type Mode, openPage, type PageWords } from './page-words'
import { timeLeft } from './timer-rules'

const WRITING = '/writing' as Href
const leave = () => goBack('/writing')

const WORDS = {
  out: {
    title: 'Write it out',
    intro:
      'Fifteen minutes, just for you. Write what is on your mind and how it feels. Spelling does not matter. If it gets too much, stop. That is allowed.',
  },
  unsent: {
    title: 'A letter you keep',
    intro: "Say it to them here. It won't be sent. Nobody else will ever read it.",
  },
}

/** A page for a hard day, which nobody else reads: its words are sealed, kept or let go. */
export default function WriteItOutScreen() {
  const { mode } = useParams<{ mode?: string }>()
  const uid = useUserId()
  const isMissing = useMissing(uid)
  if (!MIND_COPY_APPROVED || isMissing) return <Redirect href={WRITING} />
  // The mode comes from the route and can be any text: all but 'unsent' is taken as 'out'.
  const known = mode === 'unsent' ? mode : 'out'
  // Another person or mode mounts everything anew. The fields need that, as they read their texts
  // only once.
  return uid ? <WriteItOut key={`${uid} ${known}`} uid={uid} mode={known} /> : null
}

/** Whether the server can't keep such pages. */
function useMissing(uid: string | null | undefined): boolean {
  // Starts as false, so the page is shown while the answer is still out.
  const [missing, setMissing] = useState(false)
  useEffect(() => {
    if (!MIND_COPY_APPROVED || !uid) return
    let live = true
    // Only a plain `false` sends people away; any other result leaves the page open. `live` drops
    // an answer that comes after the person changed or the screen went.
    writingFlagsReady(uid).then((ready) => live && setMissing(ready === false))
    return () => {
      live = false
    }
  }, [uid])
  return missing
}

function WriteItOut({ uid, mode }: { uid: string; mode: Mode }) {
  const look = useNotebook()
  const { top } = useSafeAreaInsets()
  const page = useHeld(hardDayDraftKey(uid, mode), () => openPage(uid, mode))
  // `page.state` has to return the same object until something changes, or React would draw
  // without end.
  const { phase, choice, startedAt, error, unkept, busy } = useSyncExternalStore(page.subscribe, page.state, page.state)
  // `open` does nothing once the phase has moved on, so a held page that is mounted again keeps
  // its words. The copy is made on going to the background because a phone may end the app there
  // without a further word.
  useEffect(() => {
    void page.open()
    const stop = onAppState((state) => state === 'background' && void page.keepCopy())
    return () => {
      stop()
      void page.keepCopy()
    }
  }, [page])

  // `isFocused` is asked after the waiting is over, not when drawing, so it tells where the person
  // is by then.
  const screen = useNavigation()
  /** Not from where somebody has gone to since. */
  const leaveFromHere = () => screen.isFocused() && leave()
  // `finish` is true only for a blank page that could be cleared. With words it is false, and the
  // phase turns to 'choosing' instead.
  const finish = async () => void ((await page.finish()) && leaveFromHere())
  const { title, intro } = WORDS[mode]
  // A failed decision goes before the notice about a missing copy, which shows only while writing.
  // During 'opening' just the intro stands, so that no field starts without the words still being
  // read.
  return (
    <Page
      header={
        <View style={[styles.header, { paddingTop: top + 12 }]}>
          <BackButton onPress={leave} />
          <Text role="heading" aria-level={1} style={[kicker(look), styles.title]}>
            {title}
          </Text>
          {phase === 'writing' && <QuietButton label="I'm done" loading={busy !== null} onPress={finish} />}
        </View>
      }
      keyboardShouldPersistTaps="handled"
      error={error ?? (phase === 'writing' ? unkept : null)}
      style={styles.content}
    >
      {phase === 'done' ? (
        <Card>
          <Text aria-live="polite" style={face(look, 'regular', 16, { lineHeight: 23 })}>
            {choice === 'seal'
              ? 'Sealed. It stays with you, and never comes back on its own.'
              : 'Kept. Only you can read it, in Writing.'}
          </Text>
          <QuietButton label="Close" onPress={leave} style={styles.close} />
        </Card>
      ) : (
        <>
          <Card>
            <Text style={face(look, 'regular', 15, { color: look.inkSoft, lineHeight: 21 })}>{intro}</Text>
          </Card>
          {phase === 'writing' && mode === 'out' && <TimeLeft startedAt={startedAt} />}
          {phase === 'writing' && <PageFields page={page} />}
          {phase === 'choosing' && <ChoosingCard page={page} busy={busy} onGone={leaveFromHere} />}
        </>
      )}
    </Page>
  )
}

/**
 * The clock is read here and not in the screen, so a tick redraws this line and bar but not the
 * fields. Six minutes in, it says "About 9 minutes left" at 40 per cent.
 */
function TimeLeft({ startedAt }: { startedAt: PageStart }) {
  const { line, pct } = timeLeft(startedAt, useNow(15_000))
  return (
    <View style={styles.time}>
      <Soft size={13} text={line} />
      <ProgressBar pct={pct} height={3} />
    </View>
  )
}
type PageStart = ReturnType<PageWords['state']>['startedAt']

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 18, paddingBottom: 12 },
  title: { flex: 1 },
  content: { gap: 14 },
  time: { gap: 8 },
  close: { alignSelf: 'flex-start', marginTop: 14 },
})
