/*
 * Loads one product and lets the user edit it, with two ways of saving side by side. Texts, type,
 * actives and jar facts collect as changes in a draft until "Save" is pressed. The label photo,
 * the test spot, the move from the To try list and finishing are written at once, and `put` then
 * lays the result over the loaded product so the screen shows it. `StoredProduct` does the
 * loading, and `ProductForms` takes over once there is a product.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { type Answer, withValue } from '@/core/data/answer'
import { useChanges } from '@/core/data/use-changes'
import { useLoad } from '@/core/data/use-load'
import { rise, toast } from '@/ui/motion-kit'
import { Card, PageHeader, PrintedButton, QuietButton, Rule } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, goBack, OtherVersion, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { changeProduct, finishProduct, loadProduct, setProduct } from '../products-store'
import type { SkinProduct } from '../records'
import { categoryLabel } from '../skin-words'
import { AvoidNote } from './avoid-note'
import { formOf, NO_DATE, NO_EXPIRY, type ProductForm, parseExpiry, wordsOf } from './form-rules'
import { JarCard } from './jar-card'
import { LabelCard } from './label-card'
import { NoteCard, Restored, WhatCard } from './product-cards'
import { type Spot, SpotCard } from './spot-card'

/** How each field reads, where another phone has changed it too. */
const SAYS = {
  name: true,
  brand: 'Brand',
  // The category is held as a key, so it is turned into its label before it is shown.
  category: (category: string) => `Type: ${categoryLabel(category)}`,
  ingredients: 'Ingredients',
  openedOn: 'Opened',
  paoMonths: 'Months',
  expiry: 'Expires',
  note: 'Note',
} as const

const home = () => goBack('/skincare')
/**
 * Shared by the writes that don't wait for "Save": spot, move and finish.
 */
const NOT_DONE = "That didn't save. Try again."

export function StoredProduct({ uid, id }: { uid: string; id: string }) {
  const load = useLoad(uid && `skin-product:${uid}:${id}`, () => loadProduct(id), ['skin_products'], {
    name: `skin-product:${id}`,
    // An answer without a product isn't worth keeping, whether it is missing, failed or null.
    keeps: (answer) => answer.state === 'ready' && answer.value !== null,
  })
  const product = load.data?.state === 'ready' ? load.data.value : null
  if (product) {
    // Changes the loaded answer in place of a new load. If the product has meanwhile become null,
    // it stays null and isn't built up again from a few fields.
    const put = (part: Partial<SkinProduct>) =>
      load.change((now) => withValue(now, (value) => value && { ...value, ...part }))
    // The hooks of the form need a product, and hooks can't be called after a condition, which is
    // why the form is a component of its own.
    return <ProductForms uid={uid} product={product} load={load} put={put} />
  }
  return (
    <Page header={<PageHeader title="Product" onBack={home} />} load={load} failed="Couldn't load this product">
      <Card>
        <Soft
          text={
            load.data?.state === 'missing'
              ? "Skincare isn't ready on your account yet. It'll appear here soon."
              : "This product isn't on your shelf any more."
          }
        />
      </Card>
    </Page>
  )
}

type Props = {
  uid: string
  product: SkinProduct
  load: ReturnType<typeof useLoad<Answer<SkinProduct | null>>>
  /** Shows what was just written. */
  put: (part: Partial<SkinProduct>) => void
}

function ProductForms({ uid, product, load, put }: Props) {
  const key = `wendlow:skin:product:draft:${uid}:${product.id}`
  // The base is built from the product on each render, so a reload or a `put` reaches the form,
  // while `changes` holds what the user has typed over it.
  const form = useChanges(key, formOf(product))
  const { value, ready, changes } = form
  // Two actions, so that a message about the form and one about an immediate write don't replace
  // each other. Typing clears the first and leaves the second.
  const [saving, action] = [useAction({ form: key }), useAction({ form: `skin product ${product.id}` })]
  // Null until the draft has been read; after that, whether the form began with earlier changes.
  const [restored, setRestored] = useState<boolean | null>(null)
  // Set during render, so the test for null is what stops it from repeating. It looks at the
  // changes once: a draft holding a new name gives true, an empty one gives false, and typing
  // later on doesn't bring up the notice.
  if (ready && restored === null) setRestored(Object.keys(changes).length > 0)
  const [justGot, setJustGot] = useState(false)
  /** A test spot that is on its way to the server. */
  const [wantedSpot, setWantedSpot] = useState<Spot | null>(null)
  const { toTry, archivedAt, name } = product
  // The two actions use different names, "save" and "expiry" against "spot", "move" and "finish",
  // so at most one of them matches.
  const errorOf = (at: string) => [saving, action].find(({ errorAt }) => errorAt === at)?.error ?? null
  // Either kind of write blocks the other, and both "Save" and the buttons go by this.
  const isBusy = saving.busy !== null || action.busy !== null

  const change = (part: Partial<ProductForm>) => {
    saving.say(null)
    form.change(part)
  }

  const save = () => {
    // An expiry left empty is null and passes. For something to try the field isn't on the page,
    // so there would be nowhere to correct it.
    if (!toTry && parseExpiry(value.expiry) === undefined) return void saving.run('expiry', () => NO_DATE)
    // Both the changes and the earlier versions go through `wordsOf`, so that they are compared in
    // stored form: "2027-05" becomes 2027-05-31 on either side. The `false` matters, since `true`
    // would add the jar's fields as null even when just the name was edited.
    const write = (fields: Partial<ProductForm>, seen: Partial<ProductForm>[]) =>
      changeProduct(
        product.id,
        wordsOf(fields, false),
        seen.map((one) => wordsOf(one, false)),
      )
    return saving.run('save', () => form.save(write), {
      failed: { gone: "This product isn't on your shelf any more.", otherwise: 'Not saved. Try again.' },
      leave: home,
    })
  }

  // Writes a step of the test spot at once, apart from the form's draft.
  const changeSpot = async (spot: Spot) => {
    if (isBusy) return
    const { patchStartedOn, patchStatus } = product
    // The spot as it is stored now, kept for the undo.
    const before = { patchStartedOn, patchStatus }
    // The card shows the wanted spot while the write is under way.
    setWantedSpot(spot)
    await action.run('spot', () => setProduct(product.id, spot), {
      failed: NOT_DONE,
      after: () => {
        // Comes before the early return, so that a test begun just now is shown too, though it
        // gets no toast.
        put(spot)
        // The day on which it was begun can't be chosen again.
        if (!patchStartedOn) return
        const undo = () => setProduct(product.id, before)
        toast.show({ text: spot.patchStatus ? 'Noted on your test spot.' : 'Test spot cleared.', undo })
      },
    })
    // Runs after a failure as well: the product then still has its old spot, and the card falls
    // back to it.
    setWantedSpot(null)
  }

  const moveToShelf = () =>
    action.run('move', () => setProduct(product.id, { toTry: false }), {
      failed: NOT_DONE,
      after: () => {
        // With `toTry` false the jar and test spot cards appear, and `justGot` has the jar card
        // greet the product until the screen is left.
        put({ toTry: false })
        setJustGot(true)
      },
    })

  // Serves both lists: a wish that is taken off is finished too and keeps its `toTry`, so bringing
  // it back returns it to the list it came from.
  const setFinished = (finished: boolean) =>
    action.run('finish', () => finishProduct(product.id, finished), {
      failed: NOT_DONE,
      // The phone's own time will do here, since this screen asks just whether `archivedAt` is
      // null.
      after: () => put({ archivedAt: finished ? new Date().toISOString() : null }),
    })
  // Asks before the product is put away. Bringing it back calls `setFinished(false)` directly,
  // with no question.
  const askFinish = () =>
    toTry
      ? confirmAction(
          `Take ${name} off your To try list?`,
          'You can add it again any time.',
          'Take it off',
          () => void setFinished(true),
        )
      : confirmAction(
          `Mark ${name} as finished?`,
          'It moves to finished products. Your routines keep its name.',
          'Mark finished',
          () => void setFinished(true),
          false,
        )

  return (
    <Page
      header={<PageHeader title={name} onBack={home} />}
      load={load}
      failed="Couldn't load this product"
      error={errorOf('save') ?? (errorOf('expiry') && NO_EXPIRY)}
      foot={
        <PrintedButton
          label="Save"
          icon="checkmark"
          loading={saving.busy === 'save'}
          disabled={!value.name.trim() || isBusy}
          onPress={save}
        />
      }
      keyboardShouldPersistTaps="handled"
    >
      {ready && (
        <>
          {restored && Object.keys(changes).length > 0 && (
            <Restored
              onOver={() => {
                saving.say(null)
                // False and not null: null would have the changes looked at once more during
                // render, and the notice could come back before the draft is dropped.
                setRestored(false)
                void form.drop()
              }}
            />
          )}
          {toTry && !archivedAt && (
            <Animated.View entering={rise(0)}>
              <Card style={styles.wish}>
                <Soft text="On your To try list. Once you have it, it moves to your shelf." />
                <QuietButton
                  label={action.busy === 'move' ? 'Moving it…' : 'I got it'}
                  disabled={isBusy}
                  onPress={moveToShelf}
                />
                <ErrorLine text={errorOf('move')} />
              </Card>
            </Animated.View>
          )}
          <LabelCard uid={uid} product={product} onChange={(photoPath) => put({ photoPath })} />
          <WhatCard value={value} onChange={change} />
          <AvoidNote uid={uid} value={value} />
          {!toTry && (
            <>
              <JarCard value={value} onChange={change} error={errorOf('expiry')} justGot={justGot} />
              <SpotCard
                spot={wantedSpot ?? product}
                disabled={isBusy}
                onChange={(spot) => void changeSpot(spot)}
                error={errorOf('spot')}
              />
            </>
          )}
          <NoteCard value={value} onChange={change} />
          <OtherVersion form={form} action={saving} says={SAYS} />
          <Rule />
          <View style={styles.end}>
            {archivedAt && (
              <Soft text={toTry ? 'This one is off your To try list.' : 'This one is with your finished products.'} />
            )}
            <QuietButton
              label={finishLabel(toTry, archivedAt !== null, action.busy === 'finish')}
              disabled={isBusy}
              onPress={archivedAt ? () => void setFinished(false) : askFinish}
            />
            <ErrorLine text={errorOf('finish')} />
          </View>
        </>
      )}
    </Page>
  )
}

/**
 * Gives the button its label from where the product is and which list it belongs to. The running
 * write is tested first, so "Moving it…" shows in both directions.
 */
function finishLabel(toTry: boolean, isFinished: boolean, isMoving: boolean): string {
  if (isMoving) return 'Moving it…'
  if (isFinished) return toTry ? 'Back on the To try list' : 'Back on the shelf'
  return toTry ? 'Take it off the list' : 'Finished with this'
}

const styles = StyleSheet.create({
  wish: { alignItems: 'flex-start', gap: 12 },
  end: { alignItems: 'flex-start', gap: 10, marginTop: 4 },
})
