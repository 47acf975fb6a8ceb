import { Image } from 'expo-image'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Asset } from './animated'
import { STAYS_MS } from './first-sight'

/** The app's own pictures are there at once. */
export const PICTURES_TRAVEL = false

export type MovingPictureProps = {
  source: Asset | { uri: string; cacheKey?: string }
  width: number
  height: number
  fit?: 'contain' | 'cover'
  /** Whether it may move; else it stands on its first frame. */
  playing: boolean
  /** Moves only once it has stood there for a moment: in a list most things are scrolled past. */
  patient?: boolean
  /** Milliseconds after which it stops; without them it goes on for as long as the picture itself says. */
  ms?: number
  /** A change starts the animation from its beginning. */
  run?: unknown
  onMoves?: () => void
  onLoad?: () => void
  onError?: () => void
}

/** A picture that moves or stands still. What it shows is said by the view around it. */
export function MovingPicture({
  source,
  width,
  height,
  fit = 'contain',
  playing: wanted,
  patient = false,
  ms,
  run,
  ...on
}: MovingPictureProps) {
  const picture = useRef<Image>(null)
  const playing = useStays(patient) && wanted
  const moves = useEffectEvent(() => on.onMoves?.())
  useEffect(() => {
    if (playing) moves()
  }, [playing])
  const key = typeof source === 'object' ? source.uri : source

  // biome-ignore lint/correctness/useExhaustiveDependencies: another run or another picture starts the time afresh
  useEffect(() => {
    if (!playing || !ms) return
    const timer = setTimeout(() => picture.current?.stopAnimating().catch(() => {}), ms + 80)
    return () => clearTimeout(timer)
  }, [playing, ms, run, key])

  return (
    <Image
      key={`${run}-${playing}`}
      ref={picture}
      source={source}
      style={{ width, height }}
      contentFit={fit}
      autoplay={playing}
      cachePolicy="disk"
      recyclingKey={String(key)}
      accessible={false}
      onLoad={on.onLoad}
      onError={on.onError}
    />
  )
}

/** True once the view has stood there for a moment, or needn't. */
function useStays(patient: boolean): boolean {
  const [stayed, setStayed] = useState(false)
  useEffect(() => {
    if (!patient || stayed) return
    const timer = setTimeout(() => setStayed(true), STAYS_MS)
    return () => clearTimeout(timer)
  }, [patient, stayed])
  return stayed || !patient
}
