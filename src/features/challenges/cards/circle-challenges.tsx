import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { InkAction } from '@/ui/notebook-kit'
import { useAction } from '@/ui/screen-kit'
import { openChallenge } from '../challenge-row'
import { joinChallenge, keepsWhole, loadCircleChallenges, withBoards } from '../challenge-store'
import { ChallengeList } from './challenge-list'
import { useLatest } from './use-latest'

type Props = { uid: string; circleId: string; title: string }

/** The challenges that run in a circle, on its page. */
export function CircleChallenges({ uid, circleId, title: circleName }: Props) {
  const today = useToday()
  const load = useLoad(
    `circle-challenges:${uid}:${circleId}:${today}`,
    () => withBoards(loadCircleChallenges(circleId, uid, today), ({ challenge }) => challenge.id, today),
    ['challenges', 'challenge_members', 'challenge_logs', 'circle_members', 'blocks'],
    { name: `circle-challenges:${circleId}`, keeps: keepsWhole },
  )
  const action = useAction()
  const data = useLatest(load.data)
  if (data?.state === 'missing' || (!data && !load.failed)) return null
  const { rows, boards, incomplete } = data?.value ?? { rows: [], boards: {}, incomplete: false }
  const joined = new Set(rows.filter((row) => row.joined).map(({ challenge }) => challenge.id))

  const showJoined = (id: string) =>
    load.change((now) =>
      withValue(now, (value) => ({
        ...value,
        rows: value.rows.map((row) => (row.challenge.id === id ? { ...row, joined: true } : row)),
      })),
    )
  const join = (id: string) =>
    action.run(id, () => joinChallenge(id, uid), {
      failed: "Couldn't join. Check your connection and try again.",
      after: () => showJoined(id),
      open: () => openChallenge(id),
    })
  return (
    <ChallengeList
      challenges={rows.map(({ challenge }) => challenge)}
      boards={boards}
      today={today}
      failed={(load.failed && !load.savedAt) || incomplete}
      onRetry={load.reload}
      nothing="Nothing running here yet. A challenge gives the circle one bar to fill together for 7, 14 or 30 days."
      right={({ id, title }) =>
        joined.has(id) ? (
          <InkAction label="Open" spoken={`Open ${title}`} onPress={() => openChallenge(id)} />
        ) : (
          <InkAction
            label="Join"
            spoken={`Join ${title}`}
            busy={action.busy === id}
            disabled={action.busy !== null}
            onPress={() => join(id)}
          />
        )
      }
      error={action.error}
      circle={{ id: circleId, name: circleName }}
    />
  )
}
