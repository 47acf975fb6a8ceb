import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { changed } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { isOpen, type Poll } from './poll-rules'
import { castVote, pollResults, VOTE_WORDS } from './polls-store'

const FOLLOWS = ['circle_polls', 'circle_poll_votes'] as const

/**
 * One's vote in a poll, and its counts. The poll comes with its page; whether one has voted since, here or elsewhere, comes
 * with the counts. `changedAt` moves when others have voted or closed it.
 */
export function usePoll(uid: string, poll: Poll, changedAt = '') {
  const { id, options } = poll
  const isInTime = isOpen(poll, useNow())
  const load = useLoad(`poll:${uid}:${id}`, () => pollResults(id, options.length), FOLLOWS, `poll:${id}`)
  const read = load.data?.state === 'ready' ? load.data.value : null
  // Whoever hasn't voted is told the counts at its end, which the phone's clock may not have reached.
  const open = isInTime && !(read?.isTold && read.myVote === null)

  // What was just written holds until the server has told more.
  const [written, setWritten] = useState<{ vote: number | null; over: unknown } | null>(null)
  const isNewer = written !== null && written.over === load.data
  const stored = isNewer ? written.vote : read ? read.myVote : poll.myVote

  /** What was pressed last. Where only the answer got lost, the vote stands: to try again would take it back. */
  const [wanted, setWanted] = useState<number | null | undefined>(undefined)
  const votes = useLastPress<number | null | undefined>('poll votes', {
    failed: VOTE_WORDS,
    stored: (of, vote = null) => of === id && vote === wanted && setWritten({ vote, over: load.data }),
  })
  const pressed = votes.shown(id, undefined, load.readBefore)
  if (pressed !== undefined && pressed !== wanted) setWanted(pressed)
  const myVote = pressed === undefined ? stored : pressed

  const moved = `${changedAt} ${isInTime}`
  const known = useRef(moved)
  const reload = useEffectEvent(load.reload)
  useEffect(() => {
    if (known.current === moved) return
    known.current = moved
    void reload()
  }, [moved])

  const maySee = !open || myVote !== null
  const results = maySee && read?.isTold ? read : null
  return {
    open,
    myVote,
    results,
    resultsFailed: maySee && !results && load.failed,
    reload: load.reload,
    /** The vote is on its way. */
    busy: votes.isWriting(id),
    error: myVote === wanted ? null : votes.errorOf(id),
    /** Picks an option; the one that was picked is taken back. */
    vote(option: number) {
      if (!isOpen(poll)) return void load.reload()
      tap()
      void votes.press(id, myVote, option === myVote ? null : option, async (vote = null) => {
        const cast = await castVote(uid, id, vote)
        // It may have arrived, or the poll has closed.
        if (cast.state !== 'ready') changed('circle_polls', 'circle_poll_votes')
        return cast
      })
    },
  }
}

export type PollState = ReturnType<typeof usePoll>
