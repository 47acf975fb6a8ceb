import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { cutText } from '@/core/cut-text'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useParams } from '@/core/use-params'
import { CountUp, Seal } from '@/ui/motion-kit'
import { Card, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Loaded, LoadNotice } from '@/ui/page-frame'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { BadgeShowcase } from '../../badges/badge-showcase'
import { PactCard } from '../card/pact-card'
import { PactSkipSheet } from '../card/skip-sheet'
import { PactInvites } from '../invites'
import type { Pact } from '../pact'
import { usernameIn } from '../pact-words'
import { type PactsPage, usePacts } from '../use-pacts'
import { PactAwaySheet } from './away-sheet'
import { MAX_ACTION } from './start-fields'
import { StartPactSheet } from './start-sheet'
import { type StartForm, useStartForm } from './use-start-form'

/** All pacts of the person, what they are asked to join, and their badges. */
export default function PactsScreen() {
  const page = usePacts()
  const { uid, today, server } = page
  const [starting, setStarting] = useState(false)
  const form = useStartForm(uid, starting)
  const [skipping, setSkipping] = useState<Pact | null>(null)
  const [leavingFor, setLeavingFor] = useState<Pact | null>(null)
  const start = () => setStarting(true)
  useLink(server === 'ready', form, start)

  const load = { ...page, data: server }
  return (
    <>
      <Page
        header={
          <PageHeader
            title="Pacts"
            right={server !== 'none' && <HeaderAction icon="add" label="Start a pact" onPress={start} />}
          />
        }
        refreshing={page.refreshing}
        onRefresh={page.refresh}
      >
        <LoadNotice load={load} failedAgain="Couldn't refresh your pacts" />
        <Loaded load={load} failed="Couldn't load your pacts">
          {server === 'none' ? (
            <Card>
              <Soft text="Pacts aren't ready on your account yet. They'll appear here soon." />
            </Card>
          ) : (
            <>
              <Going pacts={page.pacts} />
              <PactInvites page={page} />
              <SectionLabel text="With people" />
              {page.pacts.length === 0 && <NoPacts page={page} onStart={start} />}
              {page.pacts.map((pact, place) => (
                <PactCard
                  // Once somebody joins or leaves it is another card: what the old one said no longer holds.
                  key={`${pact.id} ${pact.stage}`}
                  pact={pact}
                  page={page}
                  place={place}
                  onSkip={() => setSkipping(pact)}
                  onAway={() => setLeavingFor(pact)}
                />
              ))}
            </>
          )}
        </Loaded>
        {!page.loading && <BadgeShowcase />}
      </Page>
      <StartPactSheet
        visible={starting}
        older={server === 'older'}
        uid={uid}
        today={today}
        form={form}
        onClose={() => setStarting(false)}
      />
      <PactSkipSheet pact={skipping} page={page} onClose={() => setSkipping(null)} />
      <PactAwaySheet pact={leavingFor} uid={uid} onClose={() => setLeavingFor(null)} />
    </>
  )
}

/** A link may name whom to ask, or what to do: it is followed once the pacts are there. */
function useLink(isReady: boolean, form: StartForm, open: () => void) {
  const link = useParams<{ with?: string; action?: string }>()
  const username = usernameIn(link.with ?? '')
  const action = cutText((link.action ?? '').trim(), MAX_ACTION)
  const asked = username || action ? `${username} ${action}` : ''
  const followed = useRef('')
  const follow = useEffectEvent(() => {
    if (followed.current === asked) return
    followed.current = asked
    form.write({ ...(username && { username }), ...(action && { action }) })
    open()
  })
  useEffect(() => {
    if (isReady && asked) follow()
  }, [isReady, asked])
}

const isGoing = ({ stage, ready, run, brokenOn, brokenAt }: Pact) =>
  stage === 'active' && (ready ? run > 0 || brokenOn === null : brokenAt === null)

function Going({ pacts }: { pacts: Pact[] }) {
  const look = useNotebook()
  const going = pacts.filter(isGoing).length
  const longest = Math.max(0, ...pacts.map(({ best }) => best))
  return (
    <Card style={styles.head}>
      <View style={styles.words}>
        <Text role="heading" aria-level={2} style={kicker(look)}>
          Kept together
        </Text>
        <View style={styles.going}>
          <CountUp value={going} style={face(look, 'bold', 40, { lineHeight: 46, letterSpacing: -1 })} />
          <Text style={face(look, 'medium', 16, { color: look.inkSoft, lineHeight: 22 })}>
            {going === 1 ? 'pact going' : 'pacts going'}
          </Text>
        </View>
        <Soft
          text={
            longest > 0
              ? `Your longest run is ${longest} ${longest === 1 ? 'day' : 'days'}`
              : 'A pact only moves on days you both show up'
          }
        />
      </View>
      {longest > 0 && <Seal value={longest} label="best" />}
    </Card>
  )
}

const WHAT_IT_IS = 'A pact is a promise between two people. It only advances on days you both show up.'

function NoPacts({ page: { server }, onStart }: { page: PactsPage; onStart: () => void }) {
  const canAsk = server === 'ready'
  return (
    <EmptyState
      icon="flame-outline"
      title="No pacts yet"
      subtitle={`${WHAT_IT_IS} ${canAsk ? 'Ask someone with the + above; it begins when they say yes.' : 'Start one from a chat.'}`}
      action={canAsk ? { label: 'Start a pact', onPress: onStart } : undefined}
    />
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  going: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8, marginTop: 4 },
})
