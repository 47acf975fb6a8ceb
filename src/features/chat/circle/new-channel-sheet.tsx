import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { warn } from '@/ui/haptics'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { channelProblem, SUGGESTED_CHANNELS, takenWords, toChannelName } from './channel-rules'
import { createChannel } from './channel-store'

type Props = {
  circleId: string
  /** The channels that the circle has. */
  channels: readonly { name: string }[]
  visible: boolean
  onClose: () => void
  /** Opens the new channel, for whoever still waits for it. */
  onMade: (channel: { id: string; name: string; topic: string | null }) => void
}

/** Adds a channel to a circle's chat. */
export function NewChannelSheet({ circleId, channels, visible, onClose, onMade }: Props) {
  const look = useNotebook()
  const [typed, setTyped] = useState('')
  const action = useAction({ shown: visible })
  const names = channels.map(({ name }) => name)
  const name = toChannelName(typed)
  const type = (text: string) => {
    setTyped(text)
    action.say(null)
  }
  const close = () => {
    // Whoever opens it again finds what is being made.
    if (action.busy === null) type('')
    onClose()
  }
  const create = async () => {
    const problem = channelProblem(typed, names)
    if (problem) {
      warn()
      return action.say(problem)
    }
    const topic = SUGGESTED_CHANNELS.find((suggested) => suggested.name === name)?.topic ?? null
    let id = ''
    const write = async () => {
      const made = await createChannel(circleId, typed, topic)
      if (made.state === 'ready') id = made.value
      return made
    }
    await action.run('create', write, {
      after: () => setTyped(''),
      close: () => {
        onClose()
        onMade({ id, name, topic })
      },
      failed: { ...REFUSALS, 'already a channel': takenWords(typed) },
    })
  }
  return (
    <Sheet
      visible={visible}
      onClose={close}
      error={action.error}
      foot={<PrintedButton label="Create channel" loading={action.busy !== null} onPress={create} />}
    >
      <SheetTitle text="New channel" />
      <Soft text="One room per thing. Keep it to a word or two." />
      <ChipRow style={styles.suggested}>
        {SUGGESTED_CHANNELS.filter((suggested) => !names.includes(suggested.name)).map((suggested) => (
          <Chip
            key={suggested.name}
            label={`#${suggested.name}`}
            selected={name === suggested.name}
            onPress={() => type(suggested.name)}
          />
        ))}
      </ChipRow>
      <View style={styles.field}>
        <Text style={face(look, 'semibold', 18, { color: look.inkSoft })}>#</Text>
        <TextBox
          aria-label="Channel name"
          placeholder="plans"
          autoCapitalize="none"
          autoCorrect={false}
          maxLength={30}
          returnKeyType="done"
          value={typed}
          onChangeText={type}
          onSubmitEditing={create}
          style={styles.box}
        />
      </View>
      {!!typed.trim() && name !== typed.trim() && (
        <Soft size={13} text={`It will be called #${name || '…'}`} style={styles.becomes} />
      )}
    </Sheet>
  )
}

const REFUSALS = {
  'only the circle owner': 'Only the circle owner can add channels.',
  'give the channel a name': 'Give the channel a name using letters or numbers.',
  otherwise: 'Could not create the channel. Check your connection and try again.',
}

const styles = StyleSheet.create({
  suggested: { marginTop: 14, marginBottom: 16 },
  field: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  box: { flex: 1 },
  becomes: { marginTop: 6, marginLeft: 20 },
})
