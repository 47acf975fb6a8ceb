import { useState } from 'react'
import { useNow } from '@/core/day/use-today'
import { uuidv4 } from '@/core/ids'
import { useUserId } from '@/core/session/session'
import { Sheet } from '@/ui/motion-kit'
import { PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Chip, ChipRow, TextBox, useAction } from '@/ui/screen-kit'
import { saveFood } from '../food-store'
import { MEALS, type Meal, mealForHour, mealLabel } from '../meal-rules'

type Props = {
  visible: boolean
  /** The day that the food counts for. */
  day: string
  /** The meal of the button that opened it; without one that of the hour. */
  meal: Meal | null
  /** Whether the server keeps photos of food. */
  photosReady: boolean
  showsNumbers: boolean
  onClose: () => void
  /** Something was saved; the sheet has closed itself by `onClose`. The note is for the page to show. */
  onSaved: (note: string | null) => void
  /** Calorie numbers were turned off, and that is saved already. */
  onNumbersOff: () => void
}

/** Adds one thing eaten: found, picked again, typed or photographed. */
export function FoodAddSheet({ visible, ...rest }: Props) {
  return (
    <Sheet full label="Add food" visible={visible} onClose={rest.onClose}>
      <AddFood {...rest} />
    </Sheet>
  )
}

function AddFood({ day, meal: asked, onClose, onSaved }: Omit<Props, 'visible'>) {
  const uid = useUserId()
  const hour = new Date(useNow()).getHours()
  const [id] = useState(uuidv4)
  const [meal, setMeal] = useState(asked)
  const [name, setName] = useState('')
  const action = useAction()
  const chosen = meal ?? mealForHour(hour)

  const add = () =>
    action.run('add', () => saveFood(uid, { name }, chosen, id, new Date(), day), {
      after: () => {
        onClose()
        onSaved(null)
      },
    })
  return (
    <Page
      header={
        <PageHeader
          title="Add food"
          onBack={onClose}
          right={<PrintedButton small label="Add" loading={action.busy !== null} onPress={add} />}
        />
      }
      error={action.error}
    >
      <ChipRow>
        {MEALS.map((each) => (
          <Chip key={each} label={mealLabel(each)} selected={each === chosen} onPress={() => setMeal(each)} />
        ))}
      </ChipRow>
      <TextBox value={name} onChangeText={setName} placeholder="What did you eat?" />
    </Page>
  )
}
