import { useState } from 'react'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { Card, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { askToShare } from '../ask-to-share'
import { getsPublishNote } from '../circle-size'
import { useClosedAccount } from '../closed-account'
import { loadDiaryShare, readsOn, saveDiaryShare } from '../diary-shares'
import type { Circle } from './circle-store'
import { useCircle } from './use-circle'

const TITLE = 'Share my private entries with this circle'

/** Whether the circle may read the pages that one keeps private. */
export function DiarySwitch({ circle }: { circle: Circle }) {
  const uid = useUserId()
  const { show, failed, reload } = useCircle(circle.id)
  // What isn't known yet is promised to nobody.
  const isClosed = useClosedAccount() ?? true
  const action = useAction({ form: `diary share ${circle.id}` })
  /** The last change may have been saved or not: nobody should rely on a guess, nor on what was true earlier. */
  const [unknown, setUnknown] = useState(false)
  /** Shown here alone: until the server has taken it, the circle reads on. */
  const [isEnding, setEnding] = useState(false)

  const turn = (on: boolean) => {
    const save = async () => {
      if (on) show({ readsDiary: true })
      setEnding(!on)
      const answer = await saveDiaryShare(uid, circle.id, on)
      if (!answer.ok && answer.actual === null) setUnknown(true)
      else show({ readsDiary: answer.ok ? on : !!answer.actual })
      setEnding(false)
      return answer.ok || on ? answer : { ...answer, message: readsOn(circle.name) }
    }
    void action.run('share', save, { feel: 'none' })
  }
  const change = (on: boolean) => {
    tap()
    if (on) askToShare(circle.name, () => turn(true))
    else turn(false)
  }
  const readAgain = async () => {
    const found = await loadDiaryShare(uid, circle.id)
    if (found.state !== 'ready') return
    action.say(null)
    show({ readsDiary: found.value })
    setUnknown(false)
  }
  return (
    <Card>
      {unknown || failed ? (
        <LoadError
          compact
          title="Couldn't load your diary sharing for this circle"
          onRetry={failed ? reload : readAgain}
        />
      ) : (
        <SwitchRow
          title={TITLE}
          line={diaryLine(circle, isClosed)}
          value={circle.readsDiary && !isEnding}
          disabled={action.busy !== null}
          onChange={change}
        />
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

/**
 * Small circles hear of each page that everybody may read. All others, and those of a closed account, hear only of the pages of
 * whoever shares theirs there.
 */
export function diaryLine(
  { size, memberCount, visibility }: Pick<Circle, 'size' | 'memberCount' | 'visibility'>,
  isClosed: boolean,
): string {
  const reads = 'When on, people in this circle can read the diary entries you keep private'
  return [
    !isClosed && getsPublishNote(size ?? null, memberCount)
      ? `${reads}. The chat gets a short note when you publish an entry either way.`
      : `${reads}, and the chat gets a short note each time you publish an entry.`,
    visibility === 'public' && 'This circle is public, so that includes anyone who joins later.',
  ]
    .filter(Boolean)
    .join(' ')
}
