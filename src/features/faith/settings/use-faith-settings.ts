import { withValue } from '@/core/data/answer'
import { heldWhile, useHeld } from '@/core/data/use-held'
import { useLastPress } from '@/ui/screen-kit'
import { type FaithSettings, saveFaith } from '../faith-store'
import { useFaith } from '../use-faith'

const SECTIONS = ['ramadan', 'prayers', 'method', 'offsets', 'remind', 'date', 'city'] as const
export type Section = (typeof SECTIONS)[number]
type Change = Partial<FaithSettings>

/** The settings as they were last pressed. What is pressed in a section while it is saved goes together with that. */
export function useFaithSettings(uid: string) {
  const load = useFaith(uid)
  const faith = load.data?.state === 'ready' ? load.data.value : null
  const show = (change: Change) =>
    load.change((shown) => withValue(shown, (was) => ({ ...was, settings: { ...was.settings, ...change } })))

  const presses = useLastPress<Change>(`faith settings ${uid}`, {
    failed: "Didn't save. Try again",
    stored: (_section, change) => show(change),
  })
  const key = `faith settings sent ${uid}`
  /** What was sent of a section and may stand there by now: the last that arrived, and what got no answer since. */
  const sent = useHeld(key, () => new Map<string, Change[]>())

  const apply = async (section: Section, change: Change): Promise<void> => {
    const write = async (next: Change) => {
      const before = sent.get(section) ?? []
      // A place has several columns. They go together, or part of one chosen on another phone would stay.
      const saved = await saveFaith(uid, next, section === 'city' ? [] : [{ ...faith?.settings }, ...before])
      sent.set(section, [...(saved.state === 'ready' ? [] : before), next])
      return saved
    }
    const all = { ...presses.shown(section, {}), ...change }
    await heldWhile(key, sent, () => presses.press(section, {}, all, write))
  }
  const ahead = SECTIONS.map((section) => presses.shown(section, {}))
  return {
    load,
    settings: faith && (Object.assign({}, faith.settings, ...ahead) as FaithSettings),
    years: faith?.years ?? [],
    apply,
    /** What another write has stored shows at once. */
    show,
    errorOf: (section: Section) => presses.errorOf(section),
  }
}

export type FaithControls = { settings: FaithSettings; apply: ReturnType<typeof useFaithSettings>['apply'] } & Pick<
  ReturnType<typeof useFaithSettings>,
  'errorOf' | 'years'
>
