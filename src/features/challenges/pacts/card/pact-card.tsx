import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { CountUp, Gliding, rise } from '@/ui/motion-kit'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft } from '@/ui/screen-kit'
import type { Pact } from '../pact'
import { personWeek } from '../pact-rules'
import type { PactsPage } from '../use-pacts'
import {
  awayLines,
  dayWord,
  freezeLine,
  freezeWord,
  leaveQuestion,
  runNote,
  stageWords,
  statusLine,
  turnOf,
} from './card-words'
import { PactFoot } from './pact-foot'
import { PactHead } from './pact-head'
import { PactWeek, PactWeekKey } from './pact-week'
import { usePact } from './use-pact'

type Props = {
  pact: Pact
  page: PactsPage
  /** In the list. */
  place: number
  onSkip: () => void
  onAway: () => void
}

/** One pact, with all that can be done about it. */
export function PactCard({ pact, page, place, onSkip, onAway }: Props) {
  const { today, uid } = page
  const { action, tick, freeze, leave, canSkip, errorOf } = usePact(page)
  const { stage, ready, mine, offer } = pact
  const isActive = stage === 'active'
  const busy = action.busy !== null
  const open = (sheet: () => void) => () => {
    if (busy) return
    action.say(null)
    sheet()
  }
  const away = open(onAway)
  return (
    <Gliding entering={rise(place)}>
      <Card>
        <PactHead
          pact={pact}
          busy={busy}
          onTick={() => tick(pact)}
          onSkip={open(() => {
            if (!canSkip(pact)) return
            tap()
            onSkip()
          })}
        />
        {!isActive && <Soft text={stageWords(pact)} style={styles.part} />}
        {isActive && ready && (
          <Soft text={[statusLine(pact), ...awayLines(pact, today)].join('\n')} style={styles.part} />
        )}
        {isActive && <Facts pact={pact} today={today} />}
        {isActive && <Week pact={pact} uid={uid} today={today} />}
        {isActive && <Notes pact={pact} today={today} />}
        {isActive && ready && (
          <View style={styles.buttons}>
            {mine !== 'done' && (
              <QuietButton
                label={mine === 'skipped' ? 'Skipped today' : 'Skip today'}
                disabled={!canSkip(pact)}
                onPress={open(onSkip)}
              />
            )}
            <QuietButton label="Away" disabled={busy} onPress={away} />
            {offer.can && (
              <QuietButton
                icon="snow-outline"
                label="Use a freeze"
                loading={action.busy === 'freeze'}
                disabled={busy}
                onPress={() => freeze(pact)}
              />
            )}
          </View>
        )}
        {!isActive && ready && (
          <QuietButton
            tone="danger"
            label={leaveQuestion(pact, uid).button}
            loading={busy}
            onPress={() => leave(pact, away)}
            style={styles.remove}
          />
        )}
        <ErrorLine text={errorOf(pact)} />
        {isActive && <PactFoot pact={pact} today={today} busy={busy} onLeave={() => leave(pact, away)} />}
      </Card>
    </Gliding>
  )
}

const TURN_ICONS = {
  'waiting on them': 'hourglass-outline',
  'skipped today': 'remove',
  'your turn': 'ellipse-outline',
} as const

/** The run, the best one, today and the freezes that are saved. */
function Facts({ pact, today }: { pact: Pact; today: string }) {
  const look = useNotebook()
  const { run, best, allToday, ready, freezes } = pact
  const turn = turnOf(pact, today)
  const words = face(look, 'medium', 13.5, { lineHeight: 19 })
  const saved = `${freezes} ${freezeWord(freezes)} saved`
  return (
    <View style={styles.facts}>
      <Fact icon="flame" color={look.amber}>
        <CountUp value={run} style={face(look, 'bold', 17, { lineHeight: 22 })} />
        <Text style={words}>{dayWord(run)}</Text>
      </Fact>
      {best > run && (
        <Fact icon="trophy-outline">
          <Text style={words}>best {best}</Text>
        </Fact>
      )}
      {allToday ? (
        <Fact icon="checkmark-done" color={look.green}>
          <Text style={[words, { color: look.green }]}>both in today</Text>
        </Fact>
      ) : (
        turn && (
          <Fact icon={TURN_ICONS[turn]}>
            <Text style={words}>{turn}</Text>
          </Fact>
        )
      )}
      {ready && freezes > 0 && (
        <Fact icon="snow-outline" spoken={`${saved}. You earn one for every 7 days you both keep.`}>
          <Text style={words}>{saved}</Text>
        </Fact>
      )}
    </View>
  )
}

type FactProps = { icon: IconName; color?: string; spoken?: string; children: ReactNode }

function Fact({ icon, color, spoken, children }: FactProps) {
  const look = useNotebook()
  return (
    <View accessible={spoken !== undefined} aria-label={spoken} role={spoken ? 'img' : undefined} style={styles.fact}>
      <Icon name={icon} size={15} color={color ?? look.inkSoft} />
      {children}
    </View>
  )
}

function Week({ pact: { input, state, others }, uid, today }: { pact: Pact; uid: string; today: string }) {
  if (!input || !state) return null
  const rows = [{ id: uid, name: 'You' }, ...others].map(({ id, name }) => ({
    id,
    label: name,
    cells: personWeek(input, state, id, today),
  }))
  return (
    <View style={styles.week}>
      <PactWeek rows={rows} />
      <PactWeekKey away={rows.some(({ cells }) => cells.some(({ mark }) => mark === 'away'))} />
    </View>
  )
}

function Notes({ pact, today }: { pact: Pact; today: string }) {
  const look = useNotebook()
  const { ready, brokenAt, recentFreezes } = pact
  const note = ready ? runNote(pact, today) : brokenAt && 'Broken. Log today to start it again.'
  return (
    <>
      {recentFreezes.length > 0 && <Soft text={recentFreezes.map(freezeLine).join('\n')} style={styles.part} />}
      {!!note && <Text style={face(look, 'medium', 14, { ...styles.part, lineHeight: 20 })}>{note}</Text>}
    </>
  )
}

const styles = StyleSheet.create({
  part: { marginTop: 10 },
  facts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 16, rowGap: 6, marginTop: 12 },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  week: { marginTop: 14 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 14 },
  remove: { alignSelf: 'flex-start', marginTop: 14 },
})
