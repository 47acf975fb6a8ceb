import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Avatar } from '@/ui/avatar'
import { Sheet } from '@/ui/motion-kit'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { personName } from '../names'
import { CARE } from '../shared/reactions-store'
import { type Care, loadSenders } from './thread-store'

type Props = {
  uid: string
  /** What was sent to one post or reply of the person's; null while the sheet is closed. */
  care: readonly Care[] | null
  onClose: () => void
}

/** Tells whoever wrote something who sent them care. */
export const WhoSheet = ({ uid, care, onClose }: Props) => (
  <Sheet visible={care !== null} onClose={onClose}>
    {care && <Senders uid={uid} care={care} />}
  </Sheet>
)

function Senders({ uid, care }: { uid: string; care: readonly Care[] }) {
  const look = useNotebook()
  const ids = [...new Set(care.map(({ user_id }) => user_id))].sort()
  const load = useLoad(`care senders:${uid}:${ids}`, () => loadSenders(ids))
  const people = load.data?.state === 'ready' ? load.data.value : null
  return (
    <>
      <SheetTitle text="Sent to you" />
      <Soft text="Only you can see this." style={styles.line} />
      {load.failed && <LoadError compact title="Couldn't load their names" onRetry={load.reload} />}
      {people &&
        [...care]
          .sort((a, b) => b.created_at.localeCompare(a.created_at))
          .map(({ user_id, kind }) => {
            const person = people.get(user_id) ?? null
            const name = personName(person)
            return (
              <View key={user_id + kind} style={styles.row}>
                <Avatar url={person?.avatar_url} mark={person?.avatar_mark} name={name} size={32} />
                <Text numberOfLines={1} style={face(look, 'semibold', 15, { flex: 1, lineHeight: 21 })}>
                  {name}
                </Text>
                <Soft text={CARE.find((one) => one.kind === kind)?.label ?? kind} />
              </View>
            )
          })}
    </>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 6, marginBottom: 10 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48 },
})
