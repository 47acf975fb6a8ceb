import { useEffect, useRef, useState } from 'react'
import { useSeenAfterTheRest } from './after-the-rest'
import { STAYS_MS } from './first-sight'
import type { MovingPictureProps } from './moving-picture'

/** Even the app's own pictures come over the network: until then the emoji stands as text. */
export const PICTURES_TRAVEL = true

/**
 * The browser's image view can neither stop a picture nor start it again: all images of one address share one clock. So
 * a still picture is its first frame on a canvas, and every run of an animation gets an address of its own.
 *
 * An emoji's picture (it has a length) is only fetched to move where it is seen, and after all else.
 */
export function MovingPicture({
  source,
  width,
  height,
  fit = 'contain',
  playing,
  patient = false,
  ms,
  run,
  ...on
}: MovingPictureProps) {
  const uri = typeof source === 'object' ? source.uri : String(source)
  const box = useRef<HTMLDivElement>(null)
  const isEmoji = ms !== undefined
  const stays = patient ? STAYS_MS : 0
  const due = useSeenAfterTheRest(box, isEmoji && playing, stays) || !isEmoji
  const [shown, setShown] = useState('')
  const address = useAddress(uri, isEmoji ? run : undefined, playing && due)
  const style = { position: 'absolute', left: 0, top: 0, width, height, objectFit: fit } as const
  const moving = playing && shown === address
  return (
    <div ref={box} aria-hidden style={{ position: 'relative', width, height, flexShrink: 0 }}>
      {/* The first frame stays until the moving picture is there, so that nothing flickers between the two. */}
      {due && (!playing || isEmoji) && (
        <Still uri={uri} style={{ ...style, opacity: moving ? 0 : 1 }} onLoad={on.onLoad} onError={on.onError} />
      )}
      {playing && address && (
        <img
          key={address}
          alt=""
          src={address}
          draggable={false}
          style={{ ...style, opacity: moving ? 1 : 0 }}
          onLoad={() => {
            setShown(address)
            on.onMoves?.()
            on.onLoad?.()
          }}
          onError={on.onError}
        />
      )}
    </div>
  )
}

const blobs = new Map<string, Promise<Blob>>()

/** The app's own pictures and the emoji's are few and shown often, so they stay at hand. */
function blobOf(uri: string): Promise<Blob> {
  let blob = blobs.get(uri)
  if (!blob) {
    blob = fetch(uri).then((answer) => {
      if (!answer.ok) throw new Error(`${answer.status}`)
      return answer.blob()
    })
    blob.catch(() => blobs.delete(uri))
    blobs.set(uri, blob)
  }
  return blob
}

/** An address that no earlier run has used; the picture's own where the run doesn't matter. */
function useAddress(uri: string, run: unknown, playing: boolean): string {
  const [made, setMade] = useState('')
  /** A list that rested while a page lay over it begins all its effects anew: what has moved doesn't do so once more. */
  const moved = useRef<unknown>(undefined)
  const once = run !== undefined

  useEffect(() => {
    if (!playing) moved.current = undefined
    if (!once || !playing || moved.current === run) return
    let address = ''
    let over = false
    blobOf(uri).then(
      (blob) => {
        if (over) return
        address = URL.createObjectURL(blob)
        moved.current = run
        setMade(address)
      },
      () => {},
    )
    return () => {
      over = true
      URL.revokeObjectURL(address)
      setMade('')
    }
  }, [uri, run, once, playing])

  return once ? made : uri
}

type StillProps = { uri: string; style: object; onLoad?: () => void; onError?: () => void }

function Still({ uri, style, onLoad, onError }: StillProps) {
  const canvas = useRef<HTMLCanvasElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: drawn once for each picture, whoever asks
  useEffect(() => {
    let over = false
    firstFrame(uri).then(
      (frame) => {
        if (over || !canvas.current) return
        canvas.current.width = frame.width
        canvas.current.height = frame.height
        canvas.current.getContext('2d')?.drawImage(frame, 0, 0)
        onLoad?.()
      },
      () => !over && onError?.(),
    )
    return () => {
      over = true
    }
  }, [uri])

  return <canvas ref={canvas} width={1} height={1} style={style} />
}

type Frame = ImageBitmap | HTMLImageElement

/** So many decoded pictures stay at hand: all emoji that a list shows. */
const MOST_FRAMES = 60
const frames = new Map<string, Promise<Frame>>()

/** Decoded once, however many cards show it. */
function firstFrame(uri: string): Promise<Frame> {
  const known = frames.get(uri)
  if (known) return known
  const frame = decoded(uri)
  frame.catch(() => frames.delete(uri))
  frames.set(uri, frame)
  const [oldest = ''] = frames.keys()
  if (frames.size > MOST_FRAMES) frames.delete(oldest)
  return frame
}

async function decoded(uri: string): Promise<Frame> {
  try {
    return await createImageBitmap(await blobOf(uri))
  } catch {
    // Another site's picture may be shown, but not read.
    const image = new Image()
    image.src = uri
    await image.decode()
    return image
  }
}
