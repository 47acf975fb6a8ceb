import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { NewProduct } from './new-product'
import { StoredProduct } from './stored-product'

/** A product of the shelf, or one that is wished for: a new one without an id in the path. */
export default function SkincareProduct() {
  const { id, toTry } = useParams<{ id?: string; toTry?: string }>()
  const uid = useUserId()
  if (id) return <StoredProduct key={`${uid} ${id}`} uid={uid} id={id} />
  return <NewProduct key={`${uid} ${toTry}`} uid={uid} toTry={toTry === '1'} />
}
