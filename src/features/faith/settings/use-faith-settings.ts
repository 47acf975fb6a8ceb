import { useEffect, useRef, useState } from 'react'
import { withValue } from '@/core/data/answer'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { warn } from '@/ui/haptics'
import { type FaithSettings, saveFaith } from '../faith-store'
import { useFaith } from '../use-faith'

export type Section = 'ramadan' | 'prayers' | 'method' | 'offsets' | 'remind' | 'date'
type Change = Partial<FaithSettings>

/** The settings as they were last pressed. What is pressed while a save runs goes together with the next one. */
export function useFaithSettings(uid: string) {
  const load = useFaith(uid)
  const [ahead, setAhead] = useState<Change>({})
  const [failed, setFailed] = useState<Partial<Record<Section, boolean>>>({})
  const [inTurn] = useState(oneAtATime)
  const waiting = useRef<Change>({})
  const sections = useRef(new Map<string, Section>())
  const faith = load.data?.state === 'ready' ? load.data.value : null
  const stored = useRef<Change>({})
  useEffect(() => {
    stored.current = { ...faith?.settings }
  })
  /** What was sent and may stand there by now: the last that arrived, and what got no answer since. */
  const sent = useRef<Change[]>([])

  const show = (change: Change) =>
    load.change((shown) => withValue(shown, (was) => ({ ...was, settings: { ...was.settings, ...change } })))

  const send = async (): Promise<void> => {
    const change = waiting.current
    if (Object.keys(change).length === 0) return
    waiting.current = {}
    const saved = await saveFaith(uid, change, [stored.current, ...sent.current])
    const isSaved = saved.state === 'ready'
    sent.current = [...(isSaved ? [] : sent.current), change]
    if (isSaved) show(change)
    // Only the last press of a setting may take it back.
    const fields = Object.keys(change).filter((field) => !(field in waiting.current))
    if (!isSaved && fields.length > 0) {
      warn()
      setFailed((now) => ({
        ...now,
        ...Object.fromEntries(fields.map((field) => [sections.current.get(field), true])),
      }))
    }
    setAhead((now) => Object.fromEntries(Object.entries(now).filter(([field]) => !fields.includes(field))))
  }

  const apply = (section: Section, change: Change): Promise<void> => {
    for (const field of Object.keys(change)) sections.current.set(field, section)
    waiting.current = { ...waiting.current, ...change }
    setFailed((now) => ({ ...now, [section]: false }))
    setAhead((now) => ({ ...now, ...change }))
    return inTurn(send)
  }
  return {
    load,
    settings: faith && { ...faith.settings, ...ahead },
    years: faith?.years ?? [],
    apply,
    /** What another write has stored shows at once. */
    show,
    errorOf: (section: Section) => (failed[section] ? "Didn't save. Try again" : null),
  }
}

export type FaithControls = { settings: FaithSettings; apply: ReturnType<typeof useFaithSettings>['apply'] } & Pick<
  ReturnType<typeof useFaithSettings>,
  'errorOf' | 'years'
>
