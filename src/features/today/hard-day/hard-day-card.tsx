import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import type { MoodFamily } from '@/features/moods/mood-rules'
import { MIND_COPY_APPROVED } from '@/features/moods/mood-signal-rules'
import { isUnpleasant } from '@/features/moods/prompt-rules'
import { futureLettersReady, writingFlagsReady } from '@/features/writing/hard-day/hard-day-store'
import { Card, CardHead } from '@/ui/notebook/card'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { go } from '@/ui/screen/navigation'
import { LinkText } from '@/ui/screen/words'
import { useOfferDone } from './use-offer-done'

type Props = { uid: string; date: string; family: MoodFamily | null; heavy: boolean; support: boolean }

/** Offers, once on an unpleasant day, a place to write that nobody else reads. */
export function HardDayCard({ uid, date, family, heavy, support }: Props) {
  const [done, mark] = useOfferDone(uid, date)
  const low = family === 'unpleasant_low'
  const wanted = MIND_COPY_APPROVED && uid !== '' && isUnpleasant(family) && !heavy && !support
  const ready = useReady(wanted, low, uid)
  if (!wanted || !ready || done !== false) return null
  return (
    <Card>
      <CardHead title="If it helps" />
      {low ? <ToFutureYou onDone={mark} /> : <WriteItOut onDone={mark} />}
    </Card>
  )
}

function useReady(wanted: boolean, low: boolean, uid: string): boolean {
  const [ready, setReady] = useState<boolean | null>(null)
  useEffect(() => {
    if (!wanted || !hasPath(low ? '/letters' : '/write-it-out')) return
    let live = true
    const ask = low ? futureLettersReady() : writingFlagsReady(uid)
    ask.then((answer) => live && setReady(answer))
    return () => {
      live = false
      setReady(null)
    }
  }, [wanted, low, uid])
  return ready === true
}

function ToFutureYou({ onDone }: { onDone: () => void }) {
  return (
    <Offer
      line="A few lines to future you."
      button="Write to future you"
      onPress={() => {
        onDone()
        go('/letters?future=1')
      }}
      onDecline={onDone}
    />
  )
}

/** Taking it up leaves the offer open: the page itself says when it is done. */
function WriteItOut({ onDone }: { onDone: () => void }) {
  return (
    <>
      <Offer
        line="Fifteen minutes, just for you."
        button="Write it out"
        onPress={() => go('/write-it-out')}
        onDecline={onDone}
      />
      <LinkText
        label="Say it to them here. It won't be sent."
        onPress={() => go('/write-it-out?mode=unsent')}
        style={styles.under}
      />
    </>
  )
}

type OfferProps = { line: string; button: string; onPress: () => void; onDecline: () => void }

function Offer({ line, button, onPress, onDecline }: OfferProps) {
  const look = useNotebook()
  return (
    <>
      <Text style={face(look, 'regular', 15, { ...styles.line, color: look.inkSoft })}>{line}</Text>
      <View style={styles.row}>
        <QuietButton label={button} onPress={onPress} />
        <LinkText label="Not today" tone="quiet" onPress={onDecline} style={styles.decline} />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  line: { lineHeight: 21 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16, marginTop: 12 },
  decline: { alignSelf: 'center' },
  under: { marginTop: 14 },
})
