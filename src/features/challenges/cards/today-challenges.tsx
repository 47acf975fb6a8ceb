import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { excerpt, within } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { DidIt, TodayCard } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { openChallenge } from '../challenge-row'
import { type Challenge, type ChallengeBoard, formatAmount, phaseOf, targetOf, unitWord } from '../challenge-rules'
import { type DayLog, loadMyChallenges, type MyChallenge, withBoards } from '../challenge-store'
import { ChallengeLogSheet, type Logging } from '../log-sheet'

/** The challenges that run today, to be logged in a press. */
export function TodayChallenges({ uid, date: today }: TodayFacts) {
  const load = useLoad(
    `today-challenges:${uid}:${today}`,
    () => withBoards(running(uid, today), ({ id }) => id, today),
    ['challenges', 'challenge_members', 'challenge_logs'],
  )
  const [logging, setLogging] = useState<Logging | null>(null)
  const found = load.data?.state === 'ready' ? load.data.value : null

  const saved = (todayLog: DayLog | null, day: string) => {
    load.change((now) => {
      if (now.state !== 'ready' || day !== today) return now
      const { rows, boards } = now.value
      const logged = rows.find(({ id }) => id === logging?.challenge.id)
      const board = logged && boards[logged.id]
      if (!logged) return now
      const more = (todayLog?.amount ?? 0) - (logged.todayLog?.amount ?? 0)
      const value = {
        ...now.value,
        rows: rows.map((row) => (row === logged ? { ...row, todayLog } : row)),
        boards: board ? { ...boards, [logged.id]: { ...board, total: board.total + more } } : boards,
      }
      return { ...now, value }
    })
  }
  return (
    <>
      {!!found?.rows.length && (
        <TodayCard
          ruled
          title="Your challenges"
          rows={found.rows.map((challenge) => ({
            key: challenge.id,
            done: challenge.todayLog !== null,
            row: (
              <Line
                challenge={challenge}
                board={found.boards[challenge.id] ?? null}
                onLog={() => setLogging({ challenge, existing: challenge.todayLog })}
              />
            ),
          }))}
        />
      )}
      <ChallengeLogSheet logging={logging} onClose={() => setLogging(null)} onSaved={saved} />
    </>
  )
}

async function running(uid: string, today: string) {
  const mine = await loadMyChallenges(uid, today)
  if (mine.state !== 'ready') return mine
  const isOn = (one: Challenge) => ['running', 'lastDay'].includes(phaseOf(one, today))
  return { ...mine, value: mine.value.filter(isOn) }
}

/** "Walk 300 km together with Runners · together 120 of 300 km". */
function lineOf(challenge: Challenge, board: ChallengeBoard | null): string {
  const { circleId, circleName, kind, unit } = challenge
  // A long name would make the card as high as the screen.
  const title = within(excerpt(challenge.title, 40) ?? '')
  const name = circleName ? `${title} with ${within(circleName)}` : title
  if (!board) return name
  const target = targetOf(challenge, board)
  const far = `${formatAmount(board.total)} of ${formatAmount(target)} ${unitWord(kind, unit, target)}`
  return `${name} · ${circleId ? 'together ' : ''}${far}`
}

function loggedWords({ kind, unit }: Challenge, { amount }: DayLog): string {
  return kind === 'days' ? 'Logged today' : `You logged ${formatAmount(amount)} ${unitWord(kind, unit, amount)} today`
}

type LineProps = { challenge: MyChallenge; board: ChallengeBoard | null; onLog: () => void }

function Line({ challenge, board, onLog }: LineProps) {
  const look = useNotebook()
  const { id, title, todayLog } = challenge
  return (
    <View style={styles.line}>
      <Pressable role="link" onPress={() => openChallenge(id)} style={styles.words}>
        <Text style={face(look, 'medium', 15, { lineHeight: 21 })}>{lineOf(challenge, board)}</Text>
        {todayLog && <Soft size={13} text={loggedWords(challenge, todayLog)} />}
      </Pressable>
      <DidIt
        opens
        state={todayLog ? 'done' : 'todo'}
        words={todayLog ? 'Change' : 'Log today'}
        label={`${todayLog ? 'Change today in' : 'Log today in'} ${title}`}
        onPress={onLog}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  line: { minHeight: 40, flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, borderRadius: 6 },
})
