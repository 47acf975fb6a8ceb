import { heldWhile, useHeld } from '@/core/data/use-held'
import { useLastPress } from '@/ui/screen-kit'
import { DEFAULT_FAITH, type FaithSettings, saveFaith } from '../faith-store'
import { placeOf } from '../prayers/prayer-times'
import { pressedSettings, useStoredFaith, withSettings } from '../use-faith'

const SECTIONS = ['ramadan', 'prayers', 'method', 'offsets', 'remind', 'date', 'city'] as const
export type Section = (typeof SECTIONS)[number]
type Change = Partial<FaithSettings>

const NOT_SAVED = "Didn't save. Try again"

/** Away from its card, the sentence has to say what it speaks of. */
function cityNote(change: Change) {
  const place = placeOf({ ...DEFAULT_FAITH, ...change })
  return place ? `${place.name} wasn't saved as your city. Try again` : "Your city wasn't removed. Try again"
}

/** The settings as they were last pressed. What is pressed in a section while it is saved goes together with that. */
export function useFaithSettings(uid: string) {
  const load = useStoredFaith(uid)
  const faith = load.data?.state === 'ready' ? load.data.value : null
  const show = (change: Change) => load.change((shown) => withSettings(shown, change))

  const presses = useLastPress<Change>(pressedSettings(uid), {
    failed: NOT_SAVED,
    stored: (_section, change) => show(change),
  })
  const key = `faith settings sent ${uid}`
  /** What was sent of a section and may stand there by now: the last that arrived, and what got no answer since. */
  const sent = useHeld(key, () => new Map<string, Change[]>())

  /** Answers whether it is stored by now. */
  const apply = async (section: Section, change: Change): Promise<boolean> => {
    const write = async (next: Change) => {
      const before = sent.get(section) ?? []
      // A place has several columns. They go together, or part of one chosen on another phone would stay.
      const saved = await saveFaith(uid, next, section === 'city' ? [] : [{ ...faith?.settings }, ...before])
      sent.set(section, [...(saved.state === 'ready' ? [] : before), next])
      return section === 'city' && saved.state !== 'ready' ? cityNote(next) : saved
    }
    const none: Change = {}
    const all = { ...presses.shown(section, {}), ...change }
    const stored = await heldWhile(key, sent, () => presses.press(section, none, all, write))
    return stored !== undefined && stored !== none
  }
  const ahead = SECTIONS.map((section) => presses.shown(section, {}))
  return {
    load,
    settings: faith && (Object.assign({}, faith.settings, ...ahead) as FaithSettings),
    years: faith?.years ?? [],
    apply,
    /** What another write has stored shows at once. */
    show,
    errorOf: (section: Section) => presses.errorOf(section) && NOT_SAVED,
  }
}

export type FaithControls = { settings: FaithSettings; apply: ReturnType<typeof useFaithSettings>['apply'] } & Pick<
  ReturnType<typeof useFaithSettings>,
  'errorOf' | 'years'
>
