import { StyleSheet, View } from 'react-native'
import { type Answer, withValue } from '@/core/data/answer'
import type { Shown } from '@/core/data/loads'
import type { Load } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Sheet } from '@/ui/motion-kit'
import { InkAction } from '@/ui/notebook-kit'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import { letBackIn, type RemovedPerson } from './codes-store'

type Props = {
  circleId: string
  people: RemovedPerson[]
  load: Load<Shown<Answer<RemovedPerson[]>>>
  visible: boolean
  onClose: () => void
}

/** People who were taken out of a circle, to let the code work for them again. */
export function RemovedSheet({ circleId, people, load, visible, onClose }: Props) {
  const look = useNotebook()
  const action = useAction({ shown: visible })

  const letIn = (userId: string) =>
    action.run(userId, () => letBackIn(circleId, userId), {
      failed: "Couldn't change that. Try again.",
      after: () => load.change((now) => withValue(now, (value) => value.filter((person) => person.userId !== userId))),
    })
  return (
    <Sheet visible={visible} onClose={onClose} error={action.error} style={styles.body}>
      <SheetTitle text="Removed people" />
      <Soft text="People taken out of this circle can't join again with the code. Let back in only lets them use the code again; it doesn't add them." />
      {load.failed && <LoadError compact title="Couldn't load who was removed" onRetry={load.reload} />}
      <StillRows empty={!load.failed && <Soft text="Nobody has been removed." />}>
        {people.map(({ userId, name }) => (
          <View key={userId} style={styles.row}>
            <Text numberOfLines={1} style={face(look, 'semibold', 15, { flex: 1, lineHeight: 20 })}>
              {name}
            </Text>
            <InkAction
              label="Let back in"
              spoken={`Let ${name} back in`}
              busy={action.busy === userId}
              disabled={action.busy !== null}
              onPress={() => void letIn(userId)}
            />
          </View>
        ))}
      </StillRows>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  body: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
})
