import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding } from '@/ui/motion-kit'
import { InkAction } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { InitialsDot } from '../board/people'
import type { PersonPick } from '../joining-store'

type Props = {
  person: PersonPick
  invited: boolean
  /** They are being invited just now. */
  busy: boolean
  disabled: boolean
  onInvite: () => void
}

/** Somebody who could be invited. */
export function PersonRow({ person: { name, username }, invited, busy, disabled, onInvite }: Props) {
  const look = useNotebook()
  return (
    <Gliding style={styles.row}>
      <InitialsDot name={name} size={32} ring={look.lineStrong} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'bold', 15, { lineHeight: 20 })}>
          {name}
        </Text>
        <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
          {`@${username}`}
        </Text>
      </View>
      {invited ? (
        <Soft size={13} text="Invited" />
      ) : (
        <InkAction
          label={busy ? 'Inviting…' : 'Invite'}
          spoken={`Invite ${name}`}
          disabled={disabled}
          onPress={onInvite}
        />
      )}
    </Gliding>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1 },
})
