import { useState } from 'react'
import { heavyDay } from '@/features/health/heavy-day'
import { setShowCalories } from '@/features/health/show-calories'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { LinkText, useAction } from '@/ui/screen-kit'
import type { PickedPhoto } from '../photo-store'
import { ConfirmStep } from './confirm-step'
import { estimateRange } from './dish-rules'
import { FAILED_LINE, type PhotoPrefs } from './gate-rules'
import { dishOf, makeMeal, type NamedMeal, SHORTEST_WORD } from './named-meal'
import { optInPhotos } from './naming-store'
import { OilStep } from './oil-step'
import { AdultBox, OptInStep } from './opt-in-step'
import { ResultStep } from './result-step'
import { LookingStep, ToldStep } from './told-step'
import { type Step, useNaming } from './use-naming'

const NOT_SAVED = 'Could not save this. Your dishes are kept here. Check your connection and try again.'

type Props = {
  uid: string
  photo: PickedPhoto
  prefs: PhotoPrefs
  visible: boolean
  /** Closed without a meal. */
  onClose: () => void
  /** Photos may be sent from now on, and that is saved already. */
  onOptedIn: () => void
  /** Saves the meal and closes the sheet; answers whether it was saved. */
  onSave: (meal: NamedMeal) => Promise<boolean>
  /** The person chose to see no calories any more. */
  onNumbersOff: () => void
}

/** Names the dishes of a meal's photo. Give it a new `key` each time it opens: it then begins anew. */
export function NameDishes({ uid, photo, prefs, visible, onClose, onOptedIn, onSave, onNumbersOff }: Props) {
  const action = useAction()
  const naming = useNaming(photo, prefs, visible)
  const [adult, setAdult] = useState(false)
  const [adding, setAdding] = useState(false)
  const [typed, setTyped] = useState('')
  const { step, dishes, oil, model } = naming
  const estimate = estimateRange(dishes, oil)
  const asksAge = !prefs.adult
  const busy = action.busy !== null

  const send = () =>
    action.run('send', () => optInPhotos(uid, asksAge), {
      feel: 'none',
      after: () => {
        onOptedIn()
        void naming.look()
      },
    })
  const numbersOff = () =>
    action.run('numbers', () => setShowCalories(uid, false), { feel: 'none', after: onNumbersOff })
  const save = (withNumbers: boolean) =>
    action.run(
      withNumbers ? 'save' : 'plain',
      async () => {
        const heavy = withNumbers ? await heavyDay(uid) : false
        return onSave(makeMeal({ dishes, oil, model, estimate, withNumbers, heavy }))
      },
      { failed: NOT_SAVED },
    )

  const isTyped = typed.trim().length >= SHORTEST_WORD
  const confirm = () => {
    setAdding(false)
    setTyped('')
    naming.confirm(isTyped ? [...dishes, dishOf(typed)] : dishes)
  }

  const byName = <QuietButton label="Add by name" onPress={onClose} />
  const feet: Record<Step, React.ReactNode> = {
    optin: (
      <>
        {asksAge && <AdultBox on={adult} onToggle={() => setAdult(!adult)} />}
        <ButtonRow>
          <QuietButton label="Not now" onPress={onClose} />
          <PrintedButton
            label="Send this photo"
            loading={action.busy === 'send'}
            disabled={asksAge && !adult}
            onPress={send}
          />
        </ButtonRow>
        <LinkText tone="quiet" label="I would rather not see calorie numbers" disabled={busy} onPress={numbersOff} />
      </>
    ),
    looking: <QuietButton label="Cancel" onPress={onClose} />,
    failed: (
      <ButtonRow>
        {byName}
        <PrintedButton label="Try again" onPress={naming.look} />
      </ButtonRow>
    ),
    blocked: byName,
    notfood: <QuietButton label="Keep the photo" onPress={onClose} />,
    confirm: (
      <ButtonRow>
        <QuietButton label="Add by name instead" onPress={onClose} />
        <PrintedButton label="Looks right" disabled={dishes.length === 0 && !isTyped} onPress={confirm} />
      </ButtonRow>
    ),
    oil: null,
    result: (
      <>
        <ButtonRow>
          <QuietButton label="Change something" disabled={busy} onPress={naming.change} />
          <PrintedButton label="Save to my day" loading={action.busy === 'save'} onPress={() => save(true)} />
        </ButtonRow>
        {estimate.total && (
          <LinkText tone="quiet" label="Save without numbers" disabled={busy} onPress={() => save(false)} />
        )}
      </>
    ),
  }
  return (
    <Sheet
      visible={visible}
      onClose={() => {
        if (!busy) onClose()
      }}
      error={action.error}
      foot={feet[step]}
      adding={adding}
    >
      {step === 'optin' && <OptInStep />}
      {step === 'looking' && <LookingStep />}
      {step === 'failed' && <ToldStep line={FAILED_LINE} />}
      {step === 'blocked' && <ToldStep line={naming.refusal} />}
      {step === 'notfood' && <ToldStep line="I could not see food here. You can still keep the photo." />}
      {step === 'confirm' && (
        <ConfirmStep
          dishes={dishes}
          onChange={naming.setDishes}
          typed={typed}
          onType={(text) => {
            setTyped(text)
            setAdding(true)
          }}
        />
      )}
      {step === 'oil' && <OilStep chosen={oil} onAnswer={naming.answerOil} />}
      {step === 'result' && <ResultStep dishes={dishes} estimate={estimate} />}
    </Sheet>
  )
}
