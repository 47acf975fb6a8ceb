import { StyleSheet, View } from 'react-native'
import { joinedList } from '@/core/joined-list'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Avatar } from '@/ui/avatar'
import { Card, CardHead, InkAction } from '@/ui/notebook-kit'
import { RowError, Soft } from '@/ui/screen-kit'
import type { ChallengeView } from '../challenge-store'

type Props = {
  view: ChallengeView
  uid: string
  /** Only who takes part cheers others on. */
  canCheer: boolean
  /** Whether the cheer for somebody is being sent. */
  isCheering: (id: string) => boolean
  /** Why the last cheer for somebody didn't go. */
  problemOf: (id: string) => string | null
  onCheer: (to: string, name: string) => void
}

/** Who has logged today, and a cheer for each. */
export function HereToday({ view, uid, canCheer, isCheering, problemOf, onCheer }: Props) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const { board, people, sentTo, cheeredBy, membership } = view
  const here = board?.hereToday ?? []
  const nameOf = (id: string) => people[id]?.display_name || people[id]?.username || 'Someone'
  const problems = new Set(here.flatMap((id) => problemOf(id) ?? []))
  const cheered = cheeredBy.filter((id) => people[id]).map(nameOf)
  return (
    <Card>
      <CardHead title="Here today" />
      {here.length === 0 && !view.todayLog && <Soft text="Nobody has logged yet today." />}
      <View style={styles.people}>
        {here.map((id) => {
          const isMe = id === uid
          const name = isMe ? 'You' : nameOf(id)
          const done = sentTo.includes(id)
          return (
            <View key={id} style={[styles.person, { width: 84 * fontScale }]}>
              <Avatar size={44} url={people[id]?.avatar_url} mark={people[id]?.avatar_mark} name={nameOf(id)} />
              <Text numberOfLines={1} style={face(look, 'medium', 13, { lineHeight: 18 })}>
                {name}
              </Text>
              {!isMe && canCheer && (
                <InkAction
                  label={isCheering(id) ? '…' : done ? 'Cheered' : 'Cheer'}
                  spoken={done ? `You cheered ${name} today` : `Cheer ${name} on`}
                  disabled={done || isCheering(id)}
                  onPress={() => onCheer(id, name)}
                />
              )}
            </View>
          )
        })}
      </View>
      <RowError text={[...problems].join(' ') || null} />
      {cheered.length > 0 && <Soft text={`${joinedList(cheered)} cheered you on today.`} style={styles.line} />}
      {membership?.private && !membership.leftAt && (
        <Soft text="You are kept off this list. Your logs still count." style={styles.line} />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 10 },
  people: { flexDirection: 'row', flexWrap: 'wrap', gap: 14 },
  person: { maxWidth: '100%', alignItems: 'center', gap: 6 },
})
