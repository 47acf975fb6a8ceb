import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { openUrl } from '@/platform/links'
import { tap } from '@/ui/haptics'
import { Sheet } from '@/ui/motion/bottom-sheet'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { Rule } from '@/ui/notebook/rule'
import { Pressable } from '@/ui/pressable'
import { LinkText, SheetTitle } from '@/ui/screen/words'
import { Soft } from '@/ui/screen-kit'
import { type Helpline, helpFor } from './helplines'

type Props = { visible: boolean; onClose: () => void }

/** Whom to call or write to where the phone is, on the notebook's paper. */
export const HelpSheet = ({ visible, onClose }: Props) => (
  <Sheet visible={visible} onClose={onClose} foot={<LinkText label="Close" onPress={onClose} style={styles.close} />}>
    <Help />
  </Sheet>
)

function open(url: string) {
  tap()
  // A phone without anything that can call keeps the number on the screen.
  openUrl(url).catch(() => {})
}

function Help() {
  const look = useNotebook()
  const { region, note, lines, emergency } = helpFor()
  const { url } = emergency
  const urgent = (
    <Text style={face(look, 'semibold', 15, { color: look.danger, lineHeight: 21 })}>{emergency.label}</Text>
  )
  return (
    <View style={styles.column}>
      <View>
        <Text style={kicker(look)}>{region}</Text>
        <SheetTitle text="People who will listen" />
      </View>
      {note && <Soft text={note} />}
      {lines.map((line, place) => (
        <Line key={line.name} first={place === 0} {...line} />
      ))}
      <Rule />
      {url ? (
        <Pressable role="link" hitSlop={11} onPress={() => open(url)}>
          {urgent}
        </Pressable>
      ) : (
        urgent
      )}
      <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })}>
        Wendlow does not tell anyone you opened this.
      </Text>
    </View>
  )
}

function Line({ name, line, actions, first }: Helpline & { first: boolean }) {
  const look = useNotebook()
  return (
    <>
      {!first && <Rule />}
      <View style={styles.line}>
        <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>{name}</Text>
        <Text style={face(look, 'regular', 14.5, { color: look.inkSoft, lineHeight: 20 })}>{line}</Text>
        <View style={styles.actions}>
          {actions.map(({ label, url }) => (
            <QuietButton key={url} label={label} onPress={() => open(url)} />
          ))}
        </View>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  line: { gap: 4 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 8 },
  close: { alignSelf: 'center' },
})
