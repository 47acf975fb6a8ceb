import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { QuietButton } from '@/ui/notebook-kit'
import { confirmAction } from '@/ui/states'
import { previewOf } from '../writing-rules'
import type { PieceEditor } from './piece-editor'

/** The piece was changed elsewhere since these words were begun. */
export function OtherVersion({ editor, body }: { editor: PieceEditor; body: string }) {
  const look = useNotebook()
  const takeOther = () =>
    confirmAction('Keep the other version?', 'What you wrote on this phone will be gone.', 'Keep the other', () => {
      tap()
      void editor.takeOther()
    })
  return (
    <Box text="This piece also changed on another device. What you wrote on this phone is kept until you choose. The other version begins:">
      <Text numberOfLines={3} style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })}>
        {previewOf(body)}
      </Text>
      <View style={styles.buttons}>
        <QuietButton label="Use this phone's version" onPress={editor.keepMine} />
        <QuietButton label="Keep the other version" onPress={takeOther} />
      </View>
    </Box>
  )
}

/** The piece was deleted elsewhere while it was written on here. */
export function Deleted({ editor, onGone }: { editor: PieceEditor; onGone: () => void }) {
  const letGo = () =>
    confirmAction('Let it go?', 'What you wrote on this phone will be gone.', 'Let it go', async () => {
      tap()
      await editor.letGo()
      onGone()
    })
  return (
    <Box text="This piece was deleted on another device. What you wrote is still on this phone.">
      <View style={styles.buttons}>
        <QuietButton label="Save it as a new piece" onPress={() => void editor.save()} />
        <QuietButton label="Let it go" onPress={letGo} />
      </View>
    </Box>
  )
}

function Box({ text, children }: { text: string; children: ReactNode }) {
  const look = useNotebook()
  return (
    <View aria-live="polite" style={[styles.box, { backgroundColor: look.raised, borderColor: look.lineStrong }]}>
      <Text style={face(look, 'medium', 14, { lineHeight: 20 })}>{text}</Text>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: 14, padding: 14, gap: 10, marginBottom: 14 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
