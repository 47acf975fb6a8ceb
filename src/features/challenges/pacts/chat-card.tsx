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
import { AnswerButtons, InviteWords, useAnswers } from './invites'
import type { Pact } from './pact'
import { type PactsPage, usePacts } from './use-pacts'

/** Above the messages of a direct chat: the pact of the two, or an ask for one. */
export function PactChatCard({ conversationId }: Places['direct chat']) {
  const page = usePacts(conversationId)
  const answers = useAnswers(page)
  const [skipping, setSkipping] = useState<Pact | null>(null)
  const at = (stage: Pact['stage']) => page.pacts.find((pact) => pact.stage === stage)
  const pact = page.server === 'ready' ? (at('active') ?? at('waiting')) : undefined
  const [invite] = page.invites
  return (
    <>
      {page.failed && !pact && !invite && (
        <Card>
          <LoadError compact title="Couldn't load your pact here" onRetry={page.reload} />
        </Card>
      )}
      {!pact && invite && (
        <Card>
          <CardHead title="A pact for you" />
          <View style={styles.below}>
            <InviteWords invite={invite} />
          </View>
          <AnswerButtons invite={invite} answers={answers} />
        </Card>
      )}
      {pact && <OurPact pact={pact} page={page} onSkip={() => setSkipping(pact)} />}
      <PactSkipSheet pact={skipping} page={page} onClose={() => setSkipping(null)} />
    </>
  )
}

function OurPact({ pact, page, onSkip }: { pact: Pact; page: PactsPage; onSkip: () => void }) {
  const { action, tick } = usePact(page)
  const { stage, run, best, offer, mine, askedName } = pact
  const busy = action.busy !== null
  const together = [
    `${run} ${dayWord(run)} together`,
    ...(best > run ? [`best ${best}`] : []),
    ...(offer.can ? ['a freeze can keep yesterday'] : []),
  ]
  return (
    <Card>
      <CardHead title="Your pact" right="Pacts" onPress={() => go('/streaks')} />
      <View style={styles.below}>
        <PactHead
          hideWhom
          pact={pact}
          onTick={() => tick(pact)}
          onSkip={() => {
            if (busy) return
            tap()
            onSkip()
          }}
        />
        <Soft
          text={
            stage === 'active'
              ? [statusLine(pact), ...awayLines(pact, page.today), together.join('  ·  ')].join('\n')
              : `Waiting for ${askedName ?? 'them'} to say yes.`
          }
        />
      </View>
      <ErrorLine text={action.error} />
      {stage === 'active' && mine !== 'done' && (
        <LinkText
          label={mine === 'skipped' ? 'Skipped today' : 'Skip today'}
          disabled={busy}
          onPress={onSkip}
          style={styles.skip}
        />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  below: { marginTop: 10, gap: 8 },
  skip: { marginTop: 12 },
})
