import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Places } from '@/core/places'
import { tap } from '@/ui/haptics'
import { Card, CardHead } from '@/ui/notebook-kit'
import { ErrorLine, go, LinkText, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { awayLines, dayWord, statusLine } from './card/card-words'
import { PactHead } from './card/pact-head'
import { PactSkipSheet } from './card/skip-sheet'
import { usePact } from './card/use-pact'
import { AnswerButtons, InviteWords } from './invites'
import type { Pact } from './pact'
import { type PactsPage, usePacts } from './use-pacts'

/** Above the messages of a direct chat: the pact of the two, or an ask for one. */
export function PactChatCard({ conversationId }: Places['direct chat']) {
  const page = usePacts(conversationId)
  const [skipping, setSkipping] = useState<Pact | null>(null)
  const at = (stage: Pact['stage']) => page.pacts.find((pact) => pact.stage === stage)
  const pact = page.server === 'ready' ? (at('active') ?? at('waiting')) : undefined
  const [invite] = page.invites
  return (
    <>
      {/* Two who had none a moment ago miss nothing where the line is dead. */}
      {page.failed && page.server === null && (
        <Card>
          <LoadError compact title="Couldn't load your pact here" onRetry={page.reload} />
        </Card>
      )}
      {!pact && invite && (
        <Card style={styles.card}>
          <CardHead title="A pact for you" />
          <View style={styles.below}>
            <InviteWords invite={invite} />
          </View>
          <AnswerButtons invite={invite} page={page} />
        </Card>
      )}
      {pact && <OurPact pact={pact} page={page} onSkip={() => setSkipping(pact)} />}
      <PactSkipSheet pact={skipping} page={page} onClose={() => setSkipping(null)} />
    </>
  )
}

function OurPact({ pact, page, onSkip }: { pact: Pact; page: PactsPage; onSkip: () => void }) {
  const { tick, canSkip, errorOf } = usePact(page)
  const { stage, run, best, offer, mine, askedName } = pact
  const together = [
    `${run} ${dayWord(run)} together`,
    ...(best > run ? [`best ${best}`] : []),
    ...(offer.can ? ['a freeze can keep yesterday'] : []),
  ]
  return (
    <Card style={styles.card}>
      <CardHead title="Your pact" right="Pacts" onPress={() => go('/streaks')} />
      <View style={styles.below}>
        <PactHead
          hideWhom
          pact={pact}
          onTick={() => tick(pact)}
          onSkip={() => {
            if (!canSkip(pact)) return
            tap()
            onSkip()
          }}
        />
        <View style={styles.foot}>
          <Soft
            size={13}
            text={
              stage === 'active'
                ? [statusLine(pact), ...awayLines(pact, page.today), together.join('  ·  ')].join('\n')
                : `Waiting for ${askedName ?? 'them'} to say yes.`
            }
            style={styles.status}
          />
          {stage === 'active' && mine !== 'done' && (
            <LinkText
              label={mine === 'skipped' ? 'Skipped today' : 'Skip today'}
              disabled={!canSkip(pact)}
              onPress={onSkip}
            />
          )}
        </View>
      </View>
      <ErrorLine text={errorOf(pact)} />
    </Card>
  )
}

const styles = StyleSheet.create({
  // It stands above what people say to each other, and leaves them the room.
  card: { padding: 12, marginBottom: 10 },
  below: { gap: 4 },
  foot: { flexDirection: 'row', gap: 12 },
  status: { flex: 1 },
})
