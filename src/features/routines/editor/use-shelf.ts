import { useLoad } from '@/core/data/use-load'
import { loadProducts } from '@/features/skincare/products-store'
import type { SkinProduct } from '@/features/skincare/records'

export type Shelf = {
  /** What steps can be linked with, the newest first; null until it has loaded. */
  products: SkinProduct[] | null
  failed: boolean
  reload: () => Promise<void>
}

/** The shelf for a skincare routine's steps; null for other routines, and where the server has none. */
export function useShelf(uid: string, isSkin: boolean): Shelf | null {
  const load = useLoad(isSkin && uid ? `skin-shelf:${uid}` : null, () => loadProducts(uid), ['skin_products'])
  if (!isSkin || load.data?.state === 'missing') return null
  return { products: load.data?.value ?? null, failed: load.failed, reload: load.reload }
}
