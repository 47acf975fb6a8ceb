import { View } from 'react-native'
import { ProgressBar } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { boardPct, boardWords, type Challenge, type ChallengeBoard, targetOf } from './challenge-rules'

type Props = { challenge: Challenge; board: ChallengeBoard | null; today: string; height?: number }

/** The bar that a challenge fills, and what it says. */
export function ChallengeBar({ challenge, board, today, height }: Props) {
  const { total, daysLeft } = board ?? { total: 0, daysLeft: 0 }
  const target = targetOf(challenge, board)
  return (
    <View>
      <ProgressBar pct={boardPct(total, target)} height={height} />
      <Soft size={13.5} text={boardWords(challenge, { total, target, daysLeft }, today)} style={{ marginTop: 7 }} />
    </View>
  )
}
