import { View } from 'react-native'
import { ProgressBar } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { boardPct, boardWords, type Challenge, type ChallengeBoard, targetOf } from './challenge-rules'

type Props = { challenge: Challenge; board: ChallengeBoard | null; today: string; height?: number }

/** The bar that a challenge fills, and what it says. */
export function ChallengeBar({ challenge, board, today, height }: Props) {
  return (
    <View>
      <ProgressBar pct={boardPct(board?.total ?? 0, targetOf(challenge, board))} height={height} />
      <Soft size={13.5} text={boardWords(challenge, board, today)} style={{ marginTop: 7 }} />
    </View>
  )
}
