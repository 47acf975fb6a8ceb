import { StyleSheet } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { askForReminders } from '@/features/notifications/nudges'
import { useOnceAllowed } from '@/features/notifications/use-refused'
import { success } from '@/ui/haptics'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, useLastPress } from '@/ui/screen-kit'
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
  const last = useLastPress<BirthdayRemind | null>(`birthday reminder ${page.id}`, {
    failed: "That didn't change. Try again.",
    stored: (_id, birthday_remind) => put({ birthday_remind }),
  })
  useOnceAllowed(last.errorOf(page.id) === REFUSED, () => last.say(page.id, null))
  const [said, setSaid] = useNotice<string>()
  const before = page.birthday_remind ?? null
  const write = async (remind: BirthdayRemind | null) =>
    remind && !(await askForReminders()) ? REFUSED : setBirthdayRemind(page.id, remind)
  const choose = async (wanted: BirthdayRemind | null) => {
    setSaid(null)
    const remind = await last.press(page.id, before, wanted, write)
    if (remind === undefined || remind === before) return
    success()
    setSaid(remind ? 'A reminder will come at 9 in the morning.' : 'No birthday reminder.')
  }
  return (
    <>
      <Text style={[kicker(look), styles.heading]}>Birthday reminder</Text>
      <ChipRow>
        {CHOICES.map(({ remind, label }) => (
          <Chip
            key={label}
            label={label}
            selected={last.shown(page.id, before) === remind}
            onPress={() => void choose(remind)}
          />
        ))}
      </ChipRow>
      <ErrorLine text={last.errorOf(page.id)} />
      {said && <Soft text={said} style={styles.said} />}
    </>
  )
}

const styles = StyleSheet.create({
  heading: { marginTop: 18, marginBottom: 8 },
  said: { marginTop: 8 },
})
