import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { declaredTypes, openHcStore } from '../health-connect'
import type { HubData } from '../series/types'
import { installSentence, listOf, withoutDistance } from './connect-rules'
import { Line } from './pieces'

type Props = { hub: HubData; connecting: boolean; broken: boolean; onConnect: () => void }

/** How the phone's health records stand to the app: connect, share more, update, or not there. */
export function ConnectCard({ hub, connecting, broken, onConnect }: Props) {
  const declared = declaredTypes()
  const install = installSentence(declared)
  if (hub.status === 'unavailable') {
    return <Note text="Health Connect is not on this phone, so tap any card to type a number in." />
  }
  if (hub.status === 'update') {
    return (
      <Card>
        <CardHead title="Health Connect" />
        <Line first text="Health Connect needs an update before Wendlow can read it." />
        <QuietButton label="Update Health Connect" onPress={openHcStore} style={styles.button} />
      </Card>
    )
  }
  if (hub.granted.length > 0) {
    const hidden = declared.filter((type) => !hub.granted.includes(type))
    return (
      <>
        {hidden.length > 0 && (
          <ShareMore words={listOf(hidden)} connecting={connecting} broken={broken} onPress={onConnect} />
        )}
        {install && <Note text={install} />}
      </>
    )
  }
  if (broken) {
    return (
      <Card>
        <CardHead title="Health Connect" />
        <Line
          first
          text="Connecting needs the newest Wendlow install. Until then, tap any card below to type a number in."
        />
      </Card>
    )
  }
  const words = listOf(withoutDistance(declared))
  return (
    <Card>
      <CardHead title="Health Connect" />
      <Line
        first
        text={`Fill in your ${words} from your phone and watch. Wendlow only reads, never writes or shares.`}
      />
      {install && <Line text={install} />}
      <PrintedButton
        icon="heart"
        label="Connect your phone's health data"
        loading={connecting}
        onPress={onConnect}
        style={styles.button}
      />
    </Card>
  )
}

function Note({ text }: { text: string }) {
  return (
    <View style={styles.note}>
      <Soft size={13} text={text} />
    </View>
  )
}

type ShareProps = { words: string; connecting: boolean; broken: boolean; onPress: () => void }

function ShareMore({ words, connecting, broken, onPress }: ShareProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      disabled={connecting}
      aria-disabled={connecting}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [styles.note, pressed && styles.pressed]}
    >
      <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
        {broken ? 'Sharing more needs the newest Wendlow install.' : `Not shared from Health Connect: ${words}. `}
        {!broken && (
          <Text style={face(look, 'semibold', 13, { color: look.amberText })}>{connecting ? 'Opening' : 'Change'}</Text>
        )}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: { alignSelf: 'flex-start', marginTop: 14 },
  note: { marginBottom: 14 },
  pressed: { opacity: 0.6 },
})
