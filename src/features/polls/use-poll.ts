import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { tap } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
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
  const action = useAction()

  // What was just written holds until the server has told more.
  const [written, setWritten] = useState<{ vote: number | null; over: unknown } | null>(null)
  const isNewer = written !== null && written.over === load.data
  const myVote = isNewer ? written.vote : read ? read.myVote : poll.myVote
  /** What was pressed last. Where only the answer got lost, the vote stands: to try again would take it back. */
  const [wanted, setWanted] = useState<number | null>(null)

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
    busy: action.busy !== null,
    error: myVote === wanted ? null : action.error,
    /** Picks an option; the one that was picked is taken back. */
    vote(option: number) {
      if (action.busy !== null) return
      if (!isOpen(poll)) return void load.reload()
      tap()
      const vote = option === myVote ? null : option
      setWanted(vote)
      const write = action.run('vote', () => castVote(uid, id, vote), {
        failed: VOTE_WORDS,
        feel: 'none',
        after: () => setWritten({ vote, over: load.data }),
      })
      void write.then((done) => (done ? undefined : load.reload()))
    },
  }
}

export type PollState = ReturnType<typeof usePoll>
