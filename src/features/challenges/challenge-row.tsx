import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, Soft } from '@/ui/screen-kit'
import { ChallengeBar } from './challenge-bar'
import { type Challenge, type ChallengeBoard, phaseOf } from './challenge-rules'

export const openChallenge = (id: string) => go(`/challenge/${id}`)

/** Whom a challenge is with. */
export const withWhom = ({ circleId, circleName }: Challenge): string =>
  circleId === null ? 'Just you' : circleName || 'Your circle'

type Props = {
  challenge: Challenge
  board: ChallengeBoard | null
  today: string
  onPress: () => void
  /** In place of the arrow. */
  right?: ReactNode
  first: boolean
}

/** One challenge of a list. */
export function ChallengeRow({ challenge, board, today, onPress, right, first }: Props) {
  const look = useNotebook()
  const { title } = challenge
  const ended = phaseOf(challenge, today) === 'ended' ? ' · ended' : ''
  return (
    <>
      {!first && <Rule />}
      <View style={[styles.head, first && styles.first]}>
        <Pressable
          role="link"
          aria-label={`Open ${title}, ${withWhom(challenge)}${ended}`}
          onPress={onPress}
          style={styles.words}
        >
          <Soft size={13} text={`${withWhom(challenge)}${ended}`} />
          <Text numberOfLines={2} style={face(look, 'semibold', 16, { lineHeight: 22 })}>
            {title}
          </Text>
        </Pressable>
        {right ?? <Icon name="chevron-forward" size={18} color={look.inkFaint} />}
      </View>
      <Pressable accessible={false} tabIndex={-1} onPress={onPress}>
        <ChallengeBar challenge={challenge} board={board} today={today} />
      </Pressable>
    </>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 6 },
  first: { paddingTop: 0 },
  words: { flex: 1, borderRadius: 6 },
})
