import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { moodEmoji } from '@/features/moods/mood-rules'
import { isUnpleasant } from '@/features/moods/prompt-rules'
import { PressableScale } from '@/ui/motion/press'
import { TodayCard } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { drawLine, LINE_COPIES, loadLine, muteLine, type ShelfLine } from './line-store'

/** Brings back a line that was kept from a book or film, or a thought about one. On a hard day heavy ones rest. */
export function FromYourLibrary({ uid, date, family }: Pick<TodayFacts, 'uid' | 'date' | 'family'>) {
  const day = { today: date, isHard: isUnpleasant(family) }
  const [muted, setMuted] = useState<{ line: ShelfLine; date: string } | null>(null)
  const sentAway = muted?.date === date ? muted.line : null
  const load = useLoad(
    uid && `library-line:${uid}:${date}:${day.isHard}`,
    // Asked again, the server would draw another one, which nobody wanted.
    async () => (sentAway ? { state: 'ready' as const, value: sentAway } : loadLine(day)),
    ['library_quotes', 'library_notes', 'library_items'],
    // It stands above most of the screen: on a slow line it would push all of that down.
    { name: `${LINE_COPIES}${date} ${day.isHard}`, keeps: () => !sentAway },
  )
  // A line that was asked for before a hard mood may be a heavy one.
  const isHard = useRef(day.isHard)
  useEffect(() => {
    isHard.current = day.isHard
  }, [day.isHard])
  const action = useAction()
  const line = load.data?.state === 'ready' ? load.data.value : null
  // Whoever has never kept a line isn't told that there are none to be had.
  const [wasSeen, setSeen] = useState(false)
  if (line && !wasSeen) setSeen(true)

  if (!load.data && load.failed && wasSeen) {
    return (
      <TodayCard title="From your library">
        <LoadError compact title="Couldn't load your shelves" onRetry={load.reload} />
      </TodayCard>
    )
  }
  if (!line) return null
  const isMuted = line.id === sentAway?.id

  const another = async () => {
    const drawn = await drawLine(day, line.id)
    if (drawn.state === 'ready' && isHard.current === day.isHard) {
      const next = drawn.value
      if (next) setMuted(null)
      load.change((shown) => withValue(shown, (now) => next ?? (now && { ...now, more: false })))
    }
    return drawn
  }
  return (
    <TodayCard title="From your library">
      {isMuted ? <Soft text="That one won't come back." /> : <Line line={line} />}
      <ErrorLine text={action.error} />
      <View style={styles.buttons}>
        {line.more ? (
          <LinkText
            label="One more"
            disabled={action.busy !== null}
            onPress={() =>
              action.run('more', another, { failed: 'Could not bring another one. Try again.', feel: 'none' })
            }
          />
        ) : (
          <Soft size={13} text="That's all for today" />
        )}
        <LinkText
          tone="quiet"
          label={isMuted ? 'Undo' : 'Not again'}
          disabled={action.busy !== null}
          onPress={() =>
            action.run('mute', () => muteLine(uid, line, !isMuted), {
              failed: 'Could not do that. Try again.',
              feel: 'none',
              after: () => setMuted(isMuted ? null : { line, date }),
            })
          }
        />
      </View>
    </TodayCard>
  )
}

function Line({ line }: { line: ShelfLine }) {
  const look = useNotebook()
  const isQuote = line.kind === 'quote'
  const mood = moodEmoji(line.mood)
  const kept = `${isQuote ? 'Kept' : 'Written'} on ${dateWords(line.local_date, 'fullDate')}${mood ? `  ${mood}` : ''}`
  return (
    <PressableScale
      accessibilityHint={`Opens ${line.title}`}
      onPress={opening(`/library/${line.item_id}`)}
      style={styles.line}
    >
      <Text numberOfLines={8} style={face(look, 'medium', 15.5, { lineHeight: 21 })}>
        {isQuote ? `“${line.body}”` : line.body}
      </Text>
      <Text numberOfLines={2} style={face(look, 'semibold', 13, { lineHeight: 18, color: look.inkSoft })}>
        {line.location ? `${line.title} · ${line.location}` : line.title}
      </Text>
      <Text style={face(look, 'regular', 12.5, { lineHeight: 17, color: look.inkSoft })}>{kept}</Text>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  line: { gap: 2 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 20, marginTop: 6 },
})
