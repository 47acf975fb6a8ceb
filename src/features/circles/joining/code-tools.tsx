import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { type Action, ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { loadRemoved, rotateCode } from './codes-store'
import { RemovedSheet } from './removed-sheet'

type Props = {
  circleId: string
  /** While it makes a new code, the old one goes to nobody. */
  action: Action
  onNewCode: (code: string) => void
}

/** A new code, and the people for whom it doesn't work. Who may not read those has nothing here. */
export function CodeTools({ circleId, action, onNewCode }: Props) {
  const removed = useLoad(`circle-removed:${circleId}`, () => loadRemoved(circleId), ['circle_members'])
  const [opened, setOpened] = useState(false)
  if (removed.data?.state !== 'ready') return null

  const renew = async () => {
    const made = await rotateCode(circleId)
    if (made.ok) onNewCode(made.code)
    return made
  }
  const ask = () =>
    confirmAction(
      'Make a new code?',
      'The old code stops working. Members stay in the circle.',
      'New code',
      () => void action.run('code', renew),
      false,
    )
  const open = () => {
    setOpened(true)
    void removed.reload()
  }
  return (
    <View style={styles.tools}>
      <View style={styles.links}>
        <LinkText
          label={action.busy ? 'One moment' : 'New code'}
          icon="refresh"
          disabled={action.busy !== null}
          onPress={ask}
        />
        <LinkText label="Removed people" icon="person-remove-outline" onPress={open} />
      </View>
      <Soft size={13} text="People you remove can't rejoin with the code." />
      <ErrorLine text={action.error} />
      <RemovedSheet
        circleId={circleId}
        people={removed.data.value}
        load={removed}
        visible={opened}
        onClose={() => setOpened(false)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  tools: { gap: 8 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 22, rowGap: 14 },
})
