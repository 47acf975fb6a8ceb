import { hasPath } from '@/core/paths'
import { Chip, ChipRow, go } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { StepDraft } from '../save-routine'
import { Part } from './part'
import type { Shelf } from './use-shelf'

const NEW_PRODUCT = '/skincare-product'

type Props = { step: StepDraft; shelf: Shelf; onChange: (part: Partial<StepDraft>) => void }

/** Which product a step uses. */
export function ProductChips({ step, shelf, onChange }: Props) {
  const { products, failed, reload } = shelf
  if (!products) {
    return failed ? (
      <Part label="Product">
        <LoadError compact title="Couldn't load your products" onRetry={reload} />
      </Part>
    ) : null
  }
  const { productId, product } = step
  const onShelf = products.filter(({ id, toTry }) => !toTry || id === productId)
  // One that was finished stays with its step.
  const finished =
    productId && product && !products.some(({ id }) => id === productId) ? [{ id: productId, ...product }] : []
  return (
    <Part label="Product">
      <ChipRow>
        {[...onShelf, ...finished].map(({ id, name, category, actives }) => (
          <Chip
            small
            key={id}
            label={name}
            selected={id === productId}
            onPress={() =>
              onChange(
                id === productId
                  ? { productId: null, product: null }
                  : { productId: id, product: { name, category, actives } },
              )
            }
          />
        ))}
        {hasPath(NEW_PRODUCT) && <Chip small icon="add" label="Add a product" onPress={() => go(NEW_PRODUCT)} />}
      </ChipRow>
    </Part>
  )
}
