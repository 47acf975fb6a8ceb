import { openPlayer, type Player } from '@/platform/audio'
import type { WalkieNote } from './walkie-rules'
import { noteFiles } from './walkie-store'

type Tell = (now: { playing: WalkieNote | null; failed?: boolean }) => void

/** Plays notes one after another, in the order in which they came, and never over somebody who speaks. */
export function makeNotePlayer(tell: Tell) {
  let player: Player | null = null
  let playing: WalkieNote | null = null
  let queue: WalkieNote[] = []
  let speed = 1
  /** Somebody is speaking: everything waits. */
  let isHeld = false
  let isClosed = false

  const show = (note: WalkieNote | null, failed = false) => {
    playing = note
    if (!isClosed) tell({ playing: note, failed })
  }
  const next = () => {
    const [note, ...rest] = queue
    if (!note || playing || isHeld || isClosed) return
    queue = rest
    void start(note)
  }
  const end = (failed = false) => {
    show(null, failed)
    next()
  }
  const halt = () => {
    player?.pause()
    show(null)
  }

  async function start(note: WalkieNote) {
    player?.pause()
    show(note)
    const address = await noteFiles.sign(note.path)
    // Another one was pressed meanwhile, or somebody began to speak.
    if (playing !== note) return
    if (!address) return end(true)
    player ??= openPlayer(({ finished, failed }) => {
      if (!playing) return
      if (failed) noteFiles.forget(playing.path)
      if (failed || finished) end(failed)
    })
    player.setRate(speed)
    player.play(address)
  }

  return {
    /** A press on a note: what still waits to be heard is let go. */
    press(note: WalkieNote) {
      queue = []
      if (playing?.id === note.id) return halt()
      if (!isHeld) return void start(note)
      queue = [note]
    },
    /** Notes that have just come in. Of `all` that are there by now, those taken back meanwhile aren't heard any more. */
    add(notes: readonly WalkieNote[], all: readonly WalkieNote[]) {
      queue = [...queue.filter(({ id }) => all.some((note) => note.id === id)), ...notes]
      next()
    },
    /** A note that is gone, or that nobody here wants to hear any more. */
    drop(id: string) {
      queue = queue.filter((note) => note.id !== id)
      if (playing?.id !== id) return
      halt()
      next()
    },
    /** While somebody speaks. What was cut off by it begins anew afterwards. */
    hold() {
      isHeld = true
      if (!playing) return
      queue.unshift(playing)
      halt()
    },
    goOn() {
      isHeld = false
      next()
    },
    setSpeed(rate: number) {
      speed = rate
      player?.setRate(rate)
    },
    close() {
      isClosed = true
      playing = null
      player?.close()
    },
  }
}

export type NotePlayer = ReturnType<typeof makeNotePlayer>
