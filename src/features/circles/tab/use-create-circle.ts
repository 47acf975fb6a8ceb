import { useEffect, useEffectEvent, useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { shareText } from '@/platform/share'
import { success, warn } from '@/ui/haptics'
import { go, useAction } from '@/ui/screen-kit'
import type { CircleKind } from '../circle-kinds'
import { circlePath } from '../circle-link'
import type { CircleSize } from '../circle-size'
import { createCircleInOne, unsavedParam } from '../create-circle'
import { sourceForHabitName } from '../habit-rules'
import { inviteMessage, inviterName } from '../joining/invites'
import type { CircleVisibility } from '../joining/visibility-store'

export type CircleDraft = {
  name: string
  kind: CircleKind
  habit: string | null
  /** Whether a logged walk, workout, reading or page may tick the habit. */
  tickFromLog: boolean
  visibility: CircleVisibility
  size: CircleSize['mode']
}

const EMPTY_DRAFT: CircleDraft = {
  name: '',
  kind: 'general',
  habit: null,
  tickFromLog: true,
  visibility: 'private',
  size: 'close',
}

/** The form of a new circle. It stays half filled while it is closed. */
export function useCreateCircle(uid: string, circleIds: readonly string[], onMade: () => void) {
  const draft = useDraft(`wendlow:circle:draft:${uid}`, EMPTY_DRAFT)
  const action = useAction()
  const { value, restored } = draft

  const [tried, setTried] = useState(false)

  // An earlier answer got lost, but the circle was made and stands in the list: the next one is another.
  const isMade = restored && !tried && circleIds.includes(draft.idFor())
  const end = useEffectEvent(() => draft.drop())
  useEffect(() => {
    if (isMade) void end()
  }, [isMade])

  const name = value.name.trim()
  const source = sourceForHabitName(value.habit ?? '')
  const visibility = value.kind === 'support' ? 'private' : value.visibility

  const create = () => {
    if (!name) return
    setTried(true)
    let page = ''
    void action.run(
      'create',
      async () => {
        const inviter = inviterName(uid).catch(() => null)
        const sentSource = value.tickFromLog ? source : null
        const made = await createCircleInOne(uid, { ...value, id: draft.idFor(), name, source: sentSource, visibility })
        if (!made.ok) return made
        await draft.drop()
        if (made.unsaved.length > 0) warn()
        else success()
        onMade()
        const habit = made.unsaved.includes('habit') && {
          wantHabit: value.habit ?? undefined,
          wantSource: sentSource ?? undefined,
        }
        page = circlePath(made.id, { name, unsaved: unsavedParam(made.unsaved), ...habit })
        void shareText(inviteMessage(await inviter, name, made.code)).catch(() => {})
        return made
      },
      { feel: 'none', open: () => go(page) },
    )
  }
  const change = (part: Partial<CircleDraft>) => {
    action.say(null)
    draft.change(part)
  }
  return { value, change, name, source, visibility, create, creating: action.busy !== null, error: action.error }
}
