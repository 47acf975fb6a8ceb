import type { Person } from '@/core/data/people'
import { useUserId } from '@/core/session/session'
import { showDialog } from '@/platform/dialog'
import { success, tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { useAction } from '@/ui/screen-kit'
import {
  ASK_FAILED,
  answerFriend,
  askFriend,
  askResultMessage,
  endFriendship,
  type Friendship,
  personName,
} from './address-book'
import type { Book } from './use-address-book'

const NOT_ANSWERED = 'Could not answer that. Check your connection and try again.'
const NOT_CHANGED = 'Could not change that. Check your connection and try again.'

/**
 * What one can do about pen friends, by the person's id. A row stays busy until the lists know of it, and so does the same
 * person's wherever else they stand.
 */
export function usePenFriends({ load }: Book, shown = true) {
  const action = useAction({ perKey: true, form: `pen friends ${useUserId()}`, shown })
  const { run } = action
  const after = () => load.reload()

  const end = (friendship: Friendship) =>
    run(friendship.person.id, () => endFriendship(friendship), { failed: NOT_CHANGED, feel: 'tap', after })

  const sure = (title: string, yes: string, friendship: Friendship, message?: string) => {
    tap()
    showDialog({
      title,
      message,
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: yes, style: 'destructive', onPress: () => void end(friendship) },
      ],
    })
  }

  return {
    ...action,
    answer: ({ id, person }: Friendship, accept: boolean) =>
      void run(person.id, () => answerFriend(id, accept), {
        failed: NOT_ANSWERED,
        feel: accept ? 'success' : 'tap',
        after: () => {
          if (accept) toast.show({ text: `You and ${personName(person)} are pen friends now.` })
          return after()
        },
      }),
    ask: (person: Person) =>
      void run(
        person.id,
        async () => {
          const answer = await askFriend(person.username)
          if (answer.state === 'ready') {
            toast.show({ text: askResultMessage(answer.value, personName(person)) })
            ;(['requested', 'accepted'].includes(answer.value) ? success : warn)()
          }
          return answer
        },
        { failed: ASK_FAILED, feel: 'none', after },
      ),
    stop: (friendship: Friendship) =>
      sure(
        `Stop being pen friends with ${personName(friendship.person)}?`,
        'Stop',
        friendship,
        'Your letters stay where they are.',
      ),
    withdraw: (friendship: Friendship) => sure('Withdraw your request?', 'Withdraw', friendship),
  }
}

export type PenFriends = ReturnType<typeof usePenFriends>
