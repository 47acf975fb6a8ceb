/*
 * Shows the month's missions and carries out what is pressed on them. One load gathers the month,
 * whether the day is quiet and what was put aside; the list then splits the missions into those
 * taken on and those on offer. A press that changes progress goes through a single path that notes
 * the press, writes through the store and reloads, so the cards follow what was loaded and not a
 * local guess. Putting one aside is different: it changes the loaded data at once and is saved
 * without waiting.
 */
import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { mondayOf } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { PlanWeekSheet } from '@/features/plans/steps/plan-week-sheet'
import { useTodayUnless } from '@/features/plans/steps/use-today-unless'
import { Card, PageHeader, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { ChosenMission, OfferedMission } from './mission-card'
import { isFull, MAX_MISSIONS, type MissionDef, type MissionProgress } from './mission-rules'
import {
  countToday,
  letGo,
  loadAside,
  loadThisMonth,
  type MonthMissions,
  markDone,
  missionsQuiet,
  saveAside,
  tryMission,
} from './missions-store'

const FAILED = "That didn't save. Check your connection and try again."
/**
 * Also a marker: attempt hands this very text back as the error, and noteOf compares with it to
 * tell a full list from a failed save.
 */
const FULL = `You have ${MAX_MISSIONS} going. Let one go first, or keep these.`

/** Where a press brings a mission. A day that is counted leaves it where it is. */
const WANTED: Record<string, MissionProgress['state']> = { try: 'active', done: 'done', 'let go': 'let_go' }

/** All that is pressed on one. */
const PRESSES = [...Object.keys(WANTED), 'count', 'take back']

async function load(uid: string, today: string) {
  // The three reads run side by side. loadThisMonth throws when the month can't be read, which
  // fails the whole load, while loadAside falls back to an empty list.
  const [month, quiet, aside] = await Promise.all([
    loadThisMonth(uid, today),
    missionsQuiet(uid),
    loadAside(uid, today),
  ])
  return { month, quiet, aside }
}

/** A few things to try this month, all of them optional. */
export default function Missions() {
  const uid = useUserId()
  // Kept up here and not in the list, because the day itself is worked out from it.
  const [planning, setPlanning] = useState(false)
  const today = useTodayUnless(planning)
  const page = useLoad(
    uid ? `missions:${uid}:${today}` : null,
    () => load(uid, today),
    ['mission_progress', 'challenge_logs', 'challenge_members'],
    { name: 'missions', keeps: ({ month }) => (month?.incomplete ? 'earlier' : true) },
  )
  const [anyway, setAnyway] = useState(false)
  const title = page.data?.month ? `This month: ${page.data.month.theme.title}` : 'This month'
  const putAside = (id: string) => {
    const aside = [...(page.data?.aside ?? []), id]
    // The card goes at once, without a reload. With ['a'] loaded, putting 'b' aside gives ['a',
    // 'b'], and that whole list replaces the saved one.
    page.change((now) => ({ ...now, aside }))
    void saveAside(uid, today, aside)
  }
  return (
    <Page header={<PageHeader eyebrow="Missions" title={title} />} load={page} failed="Couldn't load this month">
      {({ month, quiet, aside }) => {
        if (!month || month.missions.length === 0) {
          return (
            <EmptyState
              icon="calendar-outline"
              title="Nothing this month yet"
              subtitle="When there are missions for the month, they will be here. All of them are optional."
            />
          )
        }
        return (
          <>
            <Soft
              text="Pick a few, or none. These are just for you. Let go of any, any time."
              style={{ marginBottom: 14 }}
            />
            {quiet && !anyway ? (
              <Card style={{ gap: 12 }}>
                <Soft text="No missions need you today. Come back whenever you like." />
                <QuietButton label="Show them anyway" onPress={() => setAnyway(true)} />
              </Card>
            ) : (
              <MissionList
                uid={uid}
                today={today}
                month={month}
                aside={aside}
                onAside={putAside}
                reload={page.reload}
                planning={planning}
                setPlanning={setPlanning}
              />
            )}
          </>
        )
      }}
    </Page>
  )
}

type ListProps = {
  uid: string
  today: string
  month: MonthMissions
  aside: string[]
  onAside: (id: string) => void
  reload: () => Promise<void>
  /** The sheet of the week is open. */
  planning: boolean
  setPlanning: (on: boolean) => void
}

function MissionList({ uid, today, month, aside, onAside, reload, planning, setPlanning }: ListProps) {
  const { missions, mine, boards } = month
  const action = useAction({ perKey: true, form: `missions ${uid}` })
  const [said, setSaid] = useState<{ key: string; text: string } | null>(null)
  /** What was last pressed on each mission. */
  const [pressed, setPressed] = useState<Readonly<Record<string, string>>>({})
  /** Stays while its sheet closes. */
  const [step, setStep] = useState<MissionDef | null>(null)

  // Done missions stay among the chosen; a let-go one returns to the offer. Say a is active, b let
  // go and c untouched but put aside: chosen is [a], on offer is [b].
  const chosen = missions.filter(({ id }) => mine[id] && mine[id].state !== 'let_go')
  const onOffer = missions.filter((one) => !chosen.includes(one) && !aside.includes(one.id))
  const full = isFull(month, today)

  const run = (
    what: string,
    { id }: MissionDef,
    write: () => Promise<boolean | string>,
    text: string,
    feel?: 'none',
  ) => {
    // The press comes first and the id last, so 'try' and 'let go' on one mission keep separate
    // errors, and noteOf can cut the id off again.
    const key = `${what} ${id}`
    setPressed((all) => ({ ...all, [id]: key }))
    if (action.busy === null) setSaid(null)
    return action.run(key, write, {
      failed: FAILED,
      feel,
      after: async () => {
        // The text is set before the reload, but for try, done and let go noteOf holds it back
        // until the loaded state agrees.
        setSaid(text ? { key, text } : null)
        await reload()
      },
    })
  }
  const attempt = async (mission: MissionDef) => {
    const result = await tryMission(uid, mission, month, today)
    // Begun on another phone: they are on the page before it speaks of them.
    if (result === 'limit') await reload()
    // run takes true, false or a text to show: 'ok' becomes true, 'failed' false, and 'limit' the
    // FULL text.
    return result === 'limit' ? FULL : result === 'ok'
  }
  const worksOn =
    ({ id }: MissionDef) =>
    (what: string) =>
      action.isBusy(`${what} ${id}`)
  /** What became of its last press, unless the list tells otherwise: a lost answer, or a change made elsewhere. */
  const noteOf = ({ id }: MissionDef) => {
    // What was pressed before the page was left may have failed since.
    const key = pressed[id] ?? PRESSES.map((what) => `${what} ${id}`).find(action.errorOf)
    if (!key) return { error: null, text: null }
    // Cuts off the id and the space before it: 'let go m1' with the id 'm1' loses three characters
    // and gives 'let go', so 'let_go' is wanted. For count and take back nothing is wanted.
    const wanted = WANTED[key.slice(0, -id.length - 1)]
    // If a done press reports an error but the loaded mission is done, there is nothing left to
    // complain of, and the error is dropped below. A count has no wanted state to match, so its
    // error stays.
    const isThere = mine[id]?.state === wanted
    const error = action.errorOf(key)
    // The next press may make room.
    const isPast = error === FULL && action.errorAt !== key
    return {
      error: isThere || isPast ? null : error,
      text: said?.key === key && (isThere || !wanted) ? said.text : null,
    }
  }

  return (
    <>
      {chosen.map((mission) => {
        const progress = mine[mission.id]
        // chosen holds only missions with progress; this narrows the type.
        if (!progress) return null
        return (
          <ChosenMission
            key={mission.id}
            mission={mission}
            mine={progress}
            board={boards[progress.challengeId ?? '']}
            today={today}
            note={noteOf(mission)}
            busy={action.busy !== null}
            isBusy={worksOn(mission)}
            onCount={() => {
              // The same countedOn picks the key here and the direction inside countToday, so the
              // two agree. An empty text leaves no message.
              const [what, text] =
                progress.countedOn === today ? ['take back', ''] : ['count', 'Counted. Nothing to prove.']
              return run(what, mission, () => countToday(uid, progress, today), text, 'none')
            }}
            onDone={() => run('done', mission, () => markDone(uid, mission.id, today), '')}
            onWeekStep={() => {
              setStep(mission)
              setPlanning(true)
            }}
            onLetGo={() =>
              run('let go', mission, () => letGo(uid, progress), 'Let go. It is fine to change your mind.')
            }
          />
        )
      })}
      {onOffer.length > 0 && <SectionLabel text={full ? `You have ${MAX_MISSIONS} going` : 'To try, if you like'} />}
      {onOffer.map((mission) => (
        <OfferedMission
          key={mission.id}
          mission={mission}
          note={noteOf(mission)}
          busy={action.busy !== null}
          isBusy={worksOn(mission)}
          full={full}
          onTry={() =>
            run(
              'try',
              mission,
              () => attempt(mission),
              // Of the others no days are counted.
              `Added. Nothing to prove.${mission.kind === 'days' ? ' Count a day when you do it.' : ''}`,
            )
          }
          onAside={() => onAside(mission.id)}
        />
      ))}
      <PlanWeekSheet
        visible={planning}
        onClose={() => setPlanning(false)}
        weekStart={mondayOf(today)}
        extraIdea={step ? { label: "This month's mission", body: step.body || step.title } : undefined}
      />
    </>
  )
}
