import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Chip } from '@/ui/notebook-kit'
import { Dialog, useAction } from '@/ui/screen-kit'
import { CIRCLE_KIND_META, CIRCLE_KINDS, type CircleKind } from '../circle-kinds'
import { ChoiceRow } from './choice-row'
import { saveCircleKind } from './kind-store'
import { useCircle } from './use-circle'

/** What the circle is for. Its owner may choose anew. */
export function KindChip({ circleId }: { circleId: string }) {
  const { data, show } = useCircle(circleId)
  const circle = data?.circle
  const [picking, setPicking] = useState(false)
  const action = useAction({ shown: picking })
  if (!circle) return null

  const { label, icon } = CIRCLE_KIND_META[circle.kind]
  const isOwner = circle.myRole === 'owner'
  const open = () => {
    action.say(null)
    setPicking(true)
  }
  const close = () => setPicking(false)
  const pick = (kind: CircleKind) => {
    const before = circle.kind
    const save = async () => {
      show({ kind })
      const outcome = await saveCircleKind(circleId, kind)
      if (!outcome.ok) show({ kind: before })
      return outcome
    }
    void action.run(kind, save, { close })
  }
  return (
    <View style={styles.place}>
      <Chip label={`${label} circle`} icon={icon} opens={isOwner} onPress={isOwner ? open : undefined} />
      <Dialog
        visible={picking}
        onClose={close}
        title="What is this circle for?"
        text="This sets the circle's framing and the daily question everyone gets."
        busy={action.busy !== null}
        error={action.error}
      >
        <View role="radiogroup" aria-label="What is this circle for?" style={styles.choices}>
          {CIRCLE_KINDS.map((kind) => (
            <ChoiceRow
              key={kind}
              icon={CIRCLE_KIND_META[kind].icon}
              title={CIRCLE_KIND_META[kind].label}
              line={CIRCLE_KIND_META[kind].blurb}
              chosen={kind === circle.kind}
              saving={action.busy === kind}
              busy={action.busy !== null}
              onPress={() => pick(kind)}
            />
          ))}
        </View>
      </Dialog>
    </View>
  )
}

const styles = StyleSheet.create({
  place: { flexDirection: 'row', marginBottom: 14 },
  choices: { gap: 8, marginTop: 8 },
})
