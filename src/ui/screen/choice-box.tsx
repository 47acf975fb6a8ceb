import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import { QuietButton } from '@/ui/notebook/quiet-button'

type Props = {
  icon?: IconName
  text: string
  /** What it is about, such as the beginning of another version. */
  children?: ReactNode
  choices?: readonly { label: string; onPress: () => void }[]
  /** Its words are on their way to the server: another choice would come too late. */
  busy?: boolean
}

/** What a page has to say of the words on it, and what the person can do about it. It stands within an `aria-live` view. */
export function ChoiceBox({ icon, text, children, choices = [], busy = false }: Props) {
  const look = useNotebook()
  return (
    <View style={[styles.box, { backgroundColor: look.raised, borderColor: look.lineStrong }]}>
      <View style={styles.row}>
        {icon && <Icon name={icon} size={18} color={look.inkSoft} />}
        <Text style={face(look, 'medium', 14, { flex: 1, lineHeight: 20 })}>{text}</Text>
      </View>
      {children}
      {choices.length > 0 && (
        <View style={styles.choices}>
          {choices.map((choice) => (
            <QuietButton key={choice.label} {...choice} disabled={busy} />
          ))}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: 14, padding: 14, gap: 12, marginBottom: 10 },
  row: { flexDirection: 'row', gap: 10 },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
