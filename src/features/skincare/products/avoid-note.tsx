/*
 * Compares the name, ingredients and actives in the form with the user's avoid list on each
 * render, so the note follows the typing with no save in between.
 */
import { hasPath } from '@/core/paths'
import { go, LinkText, Note, Soft } from '@/ui/screen-kit'
import { avoidHits, avoidLine, avoidTexts } from '../avoid-rules'
import { useAvoid } from '../avoid-store'
import type { ProductForm } from './form-rules'

const LIST = '/skincare-avoid'

type Props = { uid: string; value: Pick<ProductForm, 'name' | 'ingredients' | 'actives'> }

/** Says while one types which words to avoid the product has. */
export function AvoidNote({ uid, value: { name, ingredients, actives } }: Props) {
  const list = useAvoid(uid)
  const words = list.data?.state === 'ready' ? list.data.value.map(({ word }) => word) : []
  const line = avoidLine(avoidHits(words, avoidTexts({ name, ingredients, actives })))
  // When older data is in hand, a failed load still checks against that data instead of showing
  // this notice.
  if (list.failed && !list.data) {
    return <Soft text="Your avoid list didn't load, so it isn't checked here." style={{ marginBottom: 14 }} />
  }
  if (!line) return null
  return <Note title={line}>{hasPath(LIST) && <LinkText label="Your avoid list" onPress={() => go(LIST)} />}</Note>
}
