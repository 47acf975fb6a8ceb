import { StyleSheet } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { askForReminders } from '@/features/notifications/nudges'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import type { BirthdayRemind, FriendPage } from '../friend-rules'
import { setBirthdayRemind } from '../friends-store'
import { useNotice } from './use-notice'

const CHOICES: { remind: BirthdayRemind | null; label: string }[] = [
  { remind: null, label: 'Off' },
  { remind: 'day_of', label: 'On the day' },
  { remind: 'day_before', label: 'The day before' },
  { remind: 'week_before', label: 'A week before' },
]

const REFUSED = 'Notifications are off for Wendlow in your phone settings. Turn them on there to get reminders.'

type Props = { page: FriendPage; put: (part: Partial<FriendPage>) => void }

/** When the phone speaks of a birthday. */
export function BirthdayReminder({ page, put }: Props) {
  const look = useNotebook()
  const action = useAction()
  const [said, setSaid] = useNotice<string>()
  const choose = (remind: BirthdayRemind | null) => {
    setSaid(null)
    const write = async () => (remind && !(await askForReminders()) ? REFUSED : setBirthdayRemind(page.id, remind))
    void action.run(`${remind}`, write, {
      failed: "That didn't change. Try again.",
      after: () => {
        put({ birthday_remind: remind })
        setSaid(remind ? 'A reminder will come at 9 in the morning.' : 'No birthday reminder.')
      },
    })
  }
  return (
    <>
      <Text style={[kicker(look), styles.heading]}>Birthday reminder</Text>
      <ChipRow>
        {CHOICES.map(({ remind, label }) => (
          <Chip
            key={label}
            label={label}
            selected={(page.birthday_remind ?? null) === remind}
            saving={action.busy === `${remind}`}
            onPress={() => choose(remind)}
          />
        ))}
      </ChipRow>
      <ErrorLine text={action.error} />
      {said && <Soft text={said} style={styles.said} />}
    </>
  )
}

const styles = StyleSheet.create({
  heading: { marginTop: 18, marginBottom: 8 },
  said: { marginTop: 8 },
})
