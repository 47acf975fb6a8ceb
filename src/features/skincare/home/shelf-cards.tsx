import { Fragment } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, QuietButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, LinkText, RowError, SectionLabel, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import { useOnceStill } from '@/ui/use-once-still'
import type { SkinProduct } from '../records'
import { openProduct, ProductRow } from './product-row'
import type { Shelf } from './use-shelf'

type Props = { shelf: Shelf; today: string }

/** What somebody uses. */
export function ShelfCard({ shelf, today }: Props) {
  // What somebody has got joins these, above the others to try: they stay where they are while the next one is tapped.
  const settled = useOnceStill(shelf.got)
  const rows = (shelf.shelf ?? []).filter(({ id }) => !shelf.got.includes(id) || settled.includes(id))
  return (
    <>
      <SectionLabel text="Your shelf" />
      <Card>
        {rows.length === 0 && <Soft text="Nothing on your shelf yet. Add what you use and it will show here." />}
        {rows.map((product, place) => (
          <Fragment key={product.id}>
            {place > 0 && <Rule />}
            <ProductRow product={product} today={today} avoided={shelf.avoided.get(product.id)} />
          </Fragment>
        ))}
        {shelf.avoidFailed && rows.length > 0 && (
          <Soft size={13} text="Your avoid list didn't load, so it isn't checked here." style={styles.note} />
        )}
        <QuietButton icon="add" label="Add a product" onPress={() => go('/skincare-product')} style={styles.add} />
      </Card>
    </>
  )
}

/** What somebody wants to remember for later. */
export function ToTryCard({ shelf }: { shelf: Shelf }) {
  const { toTry, action, gotIt } = shelf
  return (
    <>
      <SectionLabel text="To try" />
      <Card>
        <StillRows ruled empty={<Soft text="Want to remember something for later? Keep it here until you get it." />}>
          {toTry.map((product) => (
            <Fragment key={product.id}>
              <Wish product={product} moving={action.isBusy(product.id)} onGotIt={() => gotIt(product)} />
              <RowError text={action.errorOf(product.id)} />
            </Fragment>
          ))}
        </StillRows>
        <QuietButton icon="add" label="Add to try" onPress={() => go('/skincare-product?toTry=1')} style={styles.add} />
      </Card>
    </>
  )
}

type WishProps = { product: SkinProduct; moving: boolean; onGotIt: () => void }

function Wish({ product, moving, onGotIt }: WishProps) {
  const look = useNotebook()
  return (
    <View style={styles.wish}>
      <Pressable
        role="button"
        aria-label={[`Open ${product.name}`, product.brand].filter(Boolean).join(', ')}
        onPress={() => openProduct(product)}
        style={({ pressed }) => [styles.words, pressed && styles.pressed]}
      >
        <Text numberOfLines={2} style={face(look, 'semibold', 15.5, { lineHeight: 21 })}>
          {product.name}
        </Text>
        {product.brand && (
          <Text numberOfLines={1} style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
            {product.brand}
          </Text>
        )}
      </Pressable>
      {moving ? (
        <ActivityIndicator size="small" color={look.inkSoft} />
      ) : (
        <LinkText label="I got it" spoken={`I got it: ${product.name}`} onPress={onGotIt} style={styles.got} />
      )}
    </View>
  )
}

/** Folded until somebody asks for them. */
export function FinishedCard({ shelf, today }: Props) {
  const { rows, open, toggle, failed, reload } = shelf.finished
  return (
    <Card>
      <SectionLabel text={`Finished products (${shelf.finishedCount})`} open={open} onPress={toggle} />
      {open && (
        <>
          {!rows && (failed ? <LoadError compact onRetry={reload} /> : <ActivityIndicator />)}
          {rows?.map((product, place) => (
            <Fragment key={product.id}>
              {place > 0 && <Rule />}
              <ProductRow product={product} today={today} />
            </Fragment>
          ))}
        </>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  add: { alignSelf: 'flex-start', marginTop: 14 },
  note: { marginTop: 10 },
  wish: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1, justifyContent: 'center', minHeight: 44 },
  got: { alignSelf: 'center' },
  pressed: { opacity: 0.7 },
})
