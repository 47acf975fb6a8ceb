import { useCallback, useState } from 'react'
import { type Answer, withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useVisit } from '@/core/use-visit'
import { useAction } from '@/ui/screen-kit'
import { avoidHits, avoidTexts } from '../avoid-rules'
import { useAvoid } from '../avoid-store'
import { countFinished, loadFinished, setProduct, useProducts } from '../products-store'
import type { SkinProduct } from '../records'

/** What isn't loaded, or isn't there, is null. */
const known = <T>(shown: Exclude<Answer<T>, { state: 'failed' }> | null): T | null =>
  shown?.state === 'ready' ? shown.value : null

/** A person's products as their home shows them. */
export function useShelf(uid: string) {
  const products = useProducts(uid)
  const avoid = useAvoid(uid)
  const count = useLoad(
    uid ? `skin-finished-count:${uid}` : null,
    () => countFinished(uid),
    ['skin_products'],
    'skin-finished-count',
  )
  const [open, setOpen] = useState(false)
  // Over the years they are many: they are asked for once somebody wants to see them.
  const finished = useLoad(
    open ? `skin-finished:${uid}` : null,
    () => loadFinished(uid),
    ['skin_products'],
    'skin-finished',
  )
  const action = useAction({ perKey: true })
  /** The wishes that came true under a finger here: whoever comes back to the page finds them on the shelf. */
  const [got, setGot] = useState<readonly string[]>([])
  useVisit(useCallback(() => setGot([]), []))

  const all = known(products.data)
  const words = known(avoid.data)?.map(({ word }) => word) ?? []
  return {
    products,
    avoid,
    all,
    shelf: all?.filter(({ toTry }) => !toTry) ?? null,
    toTry: all?.filter(({ toTry }) => toTry) ?? [],
    /** The person's words to avoid that each product has, by its id. */
    avoided: new Map(all?.map((product) => [product.id, avoidHits(words, avoidTexts(product))])),
    avoidFailed: avoid.failed && avoid.data === null,
    finishedCount: known(count.data) ?? 0,
    finished: { ...finished, rows: known(finished.data), open, toggle: () => setOpen(!open) },
    action,
    got,
    gotIt: ({ id }: SkinProduct) =>
      action.run(id, () => setProduct(id, { toTry: false }), {
        failed: "That didn't save. Try again.",
        after: () => {
          setGot((now) => [...now, id])
          products.change((shown) =>
            withValue(shown, (rows) => rows.map((row) => (row.id === id ? { ...row, toTry: false } : row))),
          )
        },
      }),
  }
}

export type Shelf = ReturnType<typeof useShelf>
