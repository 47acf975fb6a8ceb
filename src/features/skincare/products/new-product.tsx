/*
 * Holds the form for a new product as a draft and adds it to the shelf when "Save" is pressed. The
 * cards send changed fields to `change`, which merges them into the draft, and the draft comes
 * back to them as `value`. `save` checks the expiry first, then turns the form into stored words
 * and leaves the page once they are written. The jar and test spot cards are shown just for
 * something the user already has.
 */
import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { FieldsShut } from '@/ui/fields-shut'
import { PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, useAction } from '@/ui/screen-kit'
import { addProduct, type ProductWords } from '../products-store'
import { AvoidNote } from './avoid-note'
import { emptyForm, NO_DATE, NO_EXPIRY, type ProductForm, parseExpiry, wordsOf } from './form-rules'
import { JarCard } from './jar-card'
import { HaveIt, NoteCard, Restored, WhatCard } from './product-cards'
import { SpotCard } from './spot-card'

/** Something new for the shelf. What is wished for has a draft of its own: neither turns into the other. */
export function NewProduct({ uid, toTry }: { uid: string; toTry: boolean }) {
  // Follows the prop with which the page was opened, not the chip in the form: switching that chip
  // changes `toTry` inside the same draft.
  const key = `wendlow:skin:product:draft:${uid}:${toTry ? 'try' : 'new'}`
  const draft = useDraft<ProductForm>(key, emptyForm(toTry), 'skin_products', null)
  // On its way out the form stays as it was saved.
  const [left, setLeft] = useState<ProductForm | null>(null)
  const value = left ?? draft.value
  const action = useAction({ form: key })
  // The key here is the name of an action, "save" or "expiry", and not the draft key above.
  const errorOf = (key: string) => (action.errorAt === key ? action.error : null)
  const change = (part: Partial<ProductForm>) => {
    action.say(null)
    draft.change(part)
  }

  const save = () => {
    // One snapshot serves the check, the write and what stays on screen afterwards.
    const sent = draft.value
    // An empty expiry parses to null and passes; undefined alone stops the save. A wish skips the
    // check, since `wordsOf` stores its expiry as null anyway. The message is filed under
    // "expiry", which puts NO_DATE at the field and NO_EXPIRY beside "Save".
    if (!sent.toTry && parseExpiry(sent.expiry) === undefined) return void action.run('expiry', () => NO_DATE)
    // `wordsOf` promises just some of the fields, but a whole form goes in here, so the result has
    // them all.
    const words = wordsOf(sent, sent.toTry) as ProductWords
    void action.run('save', () => draft.save((_, id) => addProduct(uid, id, words)), {
      failed: 'Not saved. Try again.',
      after: () => setLeft(sent),
      leave: () => goBack('/skincare'),
    })
  }

  return (
    <Page
      header={<PageHeader title="New product" onBack={() => goBack('/skincare')} />}
      error={errorOf('save') ?? (errorOf('expiry') && NO_EXPIRY)}
      foot={
        <PrintedButton
          label="Save"
          icon="checkmark"
          loading={action.busy === 'save'}
          disabled={!value.name.trim()}
          onPress={save}
        />
      }
      keyboardShouldPersistTaps="handled"
    >
      {draft.ready && (
        <FieldsShut value={action.busy !== null}>
          {draft.restored && !left && (
            <Restored
              onOver={() => {
                action.say(null)
                void draft.drop()
              }}
            />
          )}
          <WhatCard value={value} onChange={change}>
            <HaveIt value={value} onChange={change} />
          </WhatCard>
          <AvoidNote uid={uid} value={value} />
          {!value.toTry && (
            <>
              <JarCard value={value} onChange={change} error={errorOf('expiry')} />
              <SpotCard spot={value} onChange={(spot) => change(spot)} />
            </>
          )}
          <NoteCard value={value} onChange={change} />
        </FieldsShut>
      )}
    </Page>
  )
}
