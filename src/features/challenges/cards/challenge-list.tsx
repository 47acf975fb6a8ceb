import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { ChallengeRow, openChallenge } from '../challenge-row'
import type { Challenge, ChallengeBoard } from '../challenge-rules'
import { ChallengeStartSheet } from '../start/start-sheet'

type Props = {
  challenges: Challenge[]
  boards: Record<string, ChallengeBoard>
  today: string
  failed: boolean
  onRetry: () => unknown
  /** What stands there while there is none. */
  nothing: string
  /** The end of a row, in place of its arrow. */
  right?: (challenge: Challenge) => ReactNode
  error?: string | null
  /** The circle with which a new one is. */
  circle?: { id: string; name: string | null }
}

/** A card of challenges, which also starts one. */
export function ChallengeList({ challenges, boards, today, failed, onRetry, nothing, right, error, circle }: Props) {
  const [starting, setStarting] = useState(false)
  return (
    <Card>
      <CardHead title="Challenges" />
      <View style={styles.rows}>
        {failed && <LoadError compact onRetry={onRetry} />}
        {challenges.map((challenge, place) => (
          <ChallengeRow
            key={challenge.id}
            challenge={challenge}
            board={boards[challenge.id] ?? null}
            today={today}
            first={place === 0}
            onPress={() => openChallenge(challenge.id)}
            right={right?.(challenge)}
          />
        ))}
        {challenges.length === 0 && !failed && <Soft text={nothing} />}
      </View>
      <ErrorLine text={error} />
      <QuietButton
        label="Start a challenge"
        icon="flag-outline"
        onPress={() => setStarting(true)}
        style={styles.button}
      />
      <ChallengeStartSheet
        visible={starting}
        circleId={circle?.id}
        circleName={circle?.name}
        onClose={() => setStarting(false)}
        onStarted={openChallenge}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  rows: { marginBottom: 14 },
  button: { alignSelf: 'flex-start' },
})
