import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'
import { Text } from '@/core/look/text'
import { type Animation, animationFor } from './animation-for'
import { MovingPicture, PICTURES_TRAVEL } from './moving-picture'
import { markFailed, useRemote } from './remote'

/** From this size on the larger files are worth a download. */
const BIG = 56

type Props = {
  emoji: string
  size?: number
  play?: boolean
  /** It moves because it came into view: not while one only scrolls past. */
  patient?: boolean
  /** Every change plays the animation again. */
  playKey?: string | number
  /** Milliseconds to wait before playing. */
  delay?: number
  /** It has begun to move. */
  onMoves?: () => void
}

/** An emoji that moves once where there is an animation of it, and is text where there is none. */
export function AnimatedEmoji({ emoji, size = 32, play = true, patient, playKey = 0, delay = 0, onMoves }: Props) {
  const remote = useRemote()
  const still = useReducedMotion()
  const due = useDue(delay, playKey)
  const animation = animationFor(emoji, size >= BIG, remote)
  return (
    <View role="img" aria-label={emoji} style={[styles.box, { width: size, height: size }]}>
      {animation ? (
        <Picture
          key={animation.key + animation.stored}
          animation={animation}
          emoji={emoji}
          size={size}
          playing={play && due && !still}
          patient={patient}
          run={playKey}
          onMoves={onMoves}
        />
      ) : (
        <Written emoji={emoji} size={size} />
      )}
    </View>
  )
}

/** False until the delay since the last change of `playKey` is over. */
function useDue(delay: number, playKey: string | number): boolean {
  const [dueFor, setDueFor] = useState<string | number | null>(null)
  useEffect(() => {
    if (delay <= 0) return
    const timer = setTimeout(() => setDueFor(playKey), delay)
    return () => clearTimeout(timer)
  }, [delay, playKey])
  return delay <= 0 || dueFor === playKey
}

type PictureProps = {
  animation: Animation
  emoji: string
  size: number
  playing: boolean
  patient?: boolean
  run: string | number
  onMoves?: () => void
}

function Picture({ animation: { src, ms, key, stored }, emoji, size, playing, patient, run, onMoves }: PictureProps) {
  const [loaded, setLoaded] = useState(false)
  const waiting = (stored || PICTURES_TRAVEL) && !loaded
  return (
    <>
      {waiting && <Written emoji={emoji} size={size} />}
      <View style={[StyleSheet.absoluteFill, { opacity: waiting ? 0 : 1 }]}>
        <MovingPicture
          source={src}
          width={size}
          height={size}
          playing={playing}
          patient={patient}
          ms={ms}
          run={run}
          onMoves={onMoves}
          onLoad={() => setLoaded(true)}
          onError={stored ? () => markFailed(key) : undefined}
        />
      </View>
    </>
  )
}

function Written({ emoji, size }: { emoji: string; size: number }) {
  return (
    <Text
      allowFontScaling={false}
      aria-hidden
      style={{ fontSize: size * 0.8, lineHeight: size, width: size, textAlign: 'center' }}
    >
      {emoji}
    </Text>
  )
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center' },
})
