import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import {
  type AddressBook,
  ASK_FAILED,
  answerFriend,
  askFriend,
  askResultMessage,
  endFriendship,
} from '@/features/letters/pen-friends/address-book'
import { rise } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { ErrorLine, go, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import type { Profile } from './profile-store'

type Props = {
  uid: string
  person: Profile
  /** Null where the server has no pen friends. */
  book: AddressBook | null
  isBlocked: boolean
  onChanged: () => Promise<unknown>
}

const NOT_CHANGED = 'Could not change that. Check your connection and try again.'
const NOT_ANSWERED = 'Could not answer that. Check your connection and try again.'

/** What one can begin with somebody: a letter, a pen friendship, a chat. */
export function PenFriendActions({ uid, person, book, isBlocked, onChanged }: Props) {
  const look = useNotebook()
  // The same as in Letters: what is under way there is so here.
  const action = useAction({ perKey: true, form: `pen friends ${uid}` })
  const busy = action.isBusy(person.id)
  const [said, setSaid] = useState<string | null>(null)
  const [refuses, setRefuses] = useState(false)
  const name = person.display_name || person.username
  const friendship = book?.byUser.get(person.id)
  const areFriends = friendship?.status === 'accepted'
  const isMate = !!book?.circleMates.some(({ id }) => id === person.id)
  const mayWrite = (areFriends || isMate) && hasPath('/letters')
  const asked = friendship?.status === 'pending' ? friendship : null
  const isAskedByThem = asked?.requestedBy === person.id

  // What a press has said holds for as long as things stand as they did when it was done.
  const stand = [friendship?.status, friendship?.requestedBy, isBlocked].join()
  const [stood, setStood] = useState(stand)
  if (busy && stood !== stand) setStood(stand)
  const holds = stood === stand

  const ask = () => {
    setSaid(null)
    let words = ''
    const write = async () => {
      const answer = await askFriend(person.username)
      if (answer.state !== 'ready') return answer
      words = askResultMessage(answer.value, name)
      // "blocked" and "not_found" are refusals, with a sentence of their own.
      return answer.value === 'blocked' || answer.value === 'not_found' ? words : answer
    }
    void action.run(person.id, write, {
      failed: ASK_FAILED,
      after: async () => {
        await onChanged()
        setSaid(words)
      },
    })
  }
  const answer = (yes: boolean) => {
    if (!asked) return
    setSaid(null)
    setRefuses(!yes)
    const write = async () => {
      const answer = await answerFriend(asked.id, yes)
      if (answer.state === 'failed' && answer.why === 'gone') await onChanged()
      return answer
    }
    void action.run(person.id, write, {
      failed: NOT_ANSWERED,
      feel: yes ? 'success' : 'tap',
      after: async () => {
        await onChanged()
        if (yes) setSaid(`You and ${name} are pen friends now.`)
      },
    })
  }
  const end = () => {
    setSaid(null)
    if (!friendship) return
    void action.run(person.id, () => endFriendship(friendship), {
      failed: NOT_CHANGED,
      feel: 'tap',
      after: onChanged,
    })
  }

  const main = areFriends
    ? {
        label: 'Pen friends',
        icon: 'checkmark-circle' as const,
        onPress: () =>
          confirmAction(`Stop being pen friends with ${name}?`, 'Your letters stay where they are.', 'Stop', end),
      }
    : asked && !isAskedByThem
      ? {
          label: 'Asked',
          icon: 'time-outline' as const,
          onPress: () => confirmAction('Withdraw your request?', '', 'Withdraw', end),
        }
      : asked
        ? { label: 'Accept', icon: 'checkmark' as const, onPress: () => answer(true) }
        : { label: 'Add pen friend', icon: 'person-add-outline' as const, onPress: ask }
  const isRefusing = busy && refuses && isAskedByThem
  const wait = { loading: busy && !isRefusing, disabled: isRefusing }
  const isFirst = !mayWrite && !areFriends && (!asked || isAskedByThem)

  return (
    <Animated.View entering={rise(1)} style={styles.whole}>
      <View style={styles.row}>
        {mayWrite && (
          <PrintedButton label="Write a letter" icon="mail-outline" onPress={() => go(`/letters?to=${person.id}`)} />
        )}
        {isFirst ? <PrintedButton {...main} {...wait} /> : <QuietButton {...main} {...wait} />}
        <PlacedCards
          place="person"
          order={['message']}
          facts={{ uid, personId: person.id, username: person.username, name }}
        />
      </View>
      {isAskedByThem && (
        <View style={styles.row}>
          <Text
            style={face(look, 'regular', 14, { lineHeight: 20 })}
          >{`${within(name)} asked to be pen friends.`}</Text>
          <LinkText label={isRefusing ? 'Saving' : 'Not now'} disabled={busy} onPress={() => answer(false)} />
        </View>
      )}
      {said && holds && <Soft text={said} />}
      <ErrorLine text={holds ? action.errorOf(person.id) : null} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  whole: { alignItems: 'center', gap: 10, marginBottom: 12 },
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', alignItems: 'center', gap: 10 },
})
