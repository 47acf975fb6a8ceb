import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { parseNumber } from '@/core/numbers'
import { Card, CardHead, Chip, PrintedButton } from '@/ui/notebook-kit'
import { TextBox } from '@/ui/screen/text-box'
import { ChipRow, ErrorLine } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { BAD_TARGET, startFast } from '../fasts-store'
import { FAST_PRESETS } from '../tool-rules'
import { hasArrived } from '../tool-writes'
import { useTap } from './use-tools'

type Props = {
  uid: string
  /** Null: nobody can tell, so nothing is offered yet. */
  heavy: boolean | null
  onRetry: () => unknown
  reload: () => Promise<unknown>
}

const labelOf = (hours: number) => (hours === 12 ? '12 h' : `${hours}:${24 - hours}`)

/** Begins a fast, with a length if one is wanted. On a heavy day it stays out of the way. */
export function StartFast({ uid, heavy, onRetry, reload }: Props) {
  const look = useNotebook()
  const action = useTap(uid, 'fasts')
  const [preset, setPreset] = useState<number | null>(null)
  const [own, setOwn] = useState('')
  const line = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })

  if (heavy === null) {
    return (
      <Card>
        <LoadError compact title="Couldn't check how today is going" onRetry={onRetry} />
      </Card>
    )
  }
  if (heavy) {
    return (
      <Card>
        <Text style={line}>Today feels heavy, so fasting stays out of the way. It is here another day.</Text>
      </Card>
    )
  }

  const isOwn = own.trim() !== ''
  // Left and come back to, the field is empty.
  const isOver = hasArrived(action, ['start', 'end'], false) || (!isOwn && action.error === BAD_TARGET)
  const start = async () => {
    const hours = isOwn ? (parseNumber(own) ?? 0) : preset
    const begin = () => startFast(uid, hours === null ? null : Math.round(hours * 60))
    if (!(await action.run('start', begin, { after: reload }))) await reload()
  }
  const choose = (hours: number | null) => {
    setPreset(hours)
    setOwn('')
    action.say(null)
  }
  return (
    <Card>
      <CardHead title="Start a fast" />
      <Text style={[line, styles.line]}>A length only if you want one.</Text>
      <ChipRow>
        {[null, ...FAST_PRESETS].map((hours) => (
          <Chip
            key={hours}
            label={hours === null ? 'No target' : labelOf(hours)}
            selected={!isOwn && hours === preset}
            onPress={() => choose(hours)}
          />
        ))}
      </ChipRow>
      <View style={styles.own}>
        <TextBox
          value={own}
          placeholder="Your own"
          keyboardType="decimal-pad"
          maxLength={4}
          onChangeText={(text) => {
            setOwn(text)
            action.say(null)
          }}
          style={styles.box}
        />
        <Text style={line}>hours, 12 to 24</Text>
      </View>
      <PrintedButton
        once
        icon="timer-outline"
        label="Start fasting"
        loading={action.busy !== null}
        onPress={start}
        style={styles.button}
      />
      <ErrorLine text={isOver ? null : action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { marginBottom: 12 },
  own: { flexDirection: 'row', alignItems: 'center', gap: 10, marginTop: 14 },
  box: { width: 104 },
  button: { marginTop: 16 },
})
