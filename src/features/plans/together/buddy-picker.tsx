import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Avatar } from '@/ui/avatar'
import { Gliding, Sheet } from '@/ui/motion-kit'
import { InkAction } from '@/ui/notebook-kit'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { type BuddyCandidate, loadBuddyCandidates } from './buddies-store'

type Props = {
  visible: boolean
  onClose: () => void
  /** Who is on the plan already. */
  taken: string[]
  /** Who is being asked. */
  busyId: string | null
  onAsk: (person: BuddyCandidate) => void
  error: string | null
}

/** Chooses whom to ask. */
export function BuddyPicker({ visible, onClose, error, ...rest }: Props) {
  const look = useNotebook()
  return (
    <Sheet visible={visible} onClose={onClose} error={error}>
      <Text style={kicker(look)}>Add a buddy</Text>
      <SheetTitle text="Who would notice?" />
      <Soft text="Pen friends and people in your circles. They say yes or no first." style={styles.about} />
      <Candidates {...rest} />
    </Sheet>
  )
}

function Candidates({ taken, busyId, onAsk }: Pick<Props, 'taken' | 'busyId' | 'onAsk'>) {
  const uid = useUserId()
  const { data, failed, reload } = useLoad(`buddy-candidates:${uid}`, loadBuddyCandidates, ['circle_members', 'blocks'])
  if (!data) return failed ? <LoadError compact onRetry={reload} /> : <Soft text="One moment." />
  const people = data.state === 'ready' ? data.value.filter(({ id }) => !taken.includes(id)) : []
  if (people.length === 0) {
    return <Soft text="Nobody to ask yet. Pen friends from Letters and people in your circles show here." />
  }
  const groups = [
    { title: 'Pen friends', people: people.filter(({ isFriend }) => isFriend) },
    { title: 'From your circles', people: people.filter(({ isFriend }) => !isFriend) },
  ]
  return groups.map((group) => <Group key={group.title} {...group} busyId={busyId} onAsk={onAsk} />)
}

type GroupProps = Pick<Props, 'busyId' | 'onAsk'> & { title: string; people: BuddyCandidate[] }

function Group({ title, people, busyId, onAsk }: GroupProps) {
  const look = useNotebook()
  if (people.length === 0) return null
  return (
    <View style={styles.group}>
      <Text role="heading" aria-level={3} style={kicker(look)}>
        {title}
      </Text>
      {people.map((person) => (
        <Gliding key={person.id} style={styles.person}>
          <Avatar url={person.avatarUrl} mark={person.avatarMark} name={person.name} />
          <Text numberOfLines={2} style={[face(look, 'medium', 15, { lineHeight: 20 }), styles.name]}>
            {person.name}
          </Text>
          <InkAction
            label="Ask"
            spoken={`Ask ${person.name}`}
            busy={busyId === person.id}
            disabled={busyId !== null}
            onPress={() => onAsk(person)}
          />
        </Gliding>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  about: { marginTop: 6, marginBottom: 18 },
  group: { marginBottom: 16 },
  person: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56 },
  name: { flex: 1 },
})
