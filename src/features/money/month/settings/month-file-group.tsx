/*
 * Turns the month's entries into CSV text and opens the share sheet with it. An empty month shares
 * nothing and changes the explanation below the button instead.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { monthName } from '@/core/days'
import { shareText } from '@/platform/share'
import { QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import type { MoneyCategory } from '../../categories'
import { monthCsv } from '../../month-file'
import type { MoneyEntryRecord } from '../../records'
import { monthWord } from '../month-figures'

type Props = { month: string; entries: MoneyEntryRecord[] | null; categoryOf: (key: string) => MoneyCategory }

/** Hands a month's entries to another app, as a table. */
export function MonthFileGroup({ month, entries, categoryOf }: Props) {
  const action = useAction()
  const [isEmpty, setEmpty] = useState(false)
  const save = () => {
    // Set anew on each press, so the empty message goes once there are entries. Null, still
    // loading, doesn't count as empty.
    setEmpty(entries?.length === 0)
    // Stops for null and for an empty list alike.
    if (!entries?.length) return
    // Each category once, in the order it first appears: food, home, food gives food and home.
    const named = [...new Set(entries.map(({ category }) => category))].map(categoryOf)
    const share = async () => {
      await shareText(monthCsv(entries, named), `Wendlow money, ${monthName(month)}`)
      // What shareText returns isn't used; the action gets true once it has resolved.
      return true
    }
    void action.run('file', share, { failed: "Couldn't make the file. Try again.", feel: 'none' })
  }
  return (
    <>
      <QuietButton
        label={`Save ${monthWord(month)}`}
        icon="share-outline"
        disabled={entries === null || action.busy !== null}
        onPress={save}
      />
      {/* What a press came to takes the place of the explanation: below it, nobody would see it. */}
      <ErrorLine text={action.error} />
      <View aria-live="polite">
        <Soft
          size={13}
          text={
            isEmpty
              ? 'Nothing to save for this month.'
              : "A CSV of the month's entries. It leaves Wendlow only where you send it."
          }
        />
      </View>
    </>
  )
}
