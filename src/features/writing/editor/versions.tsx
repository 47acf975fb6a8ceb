/*
 * Shows the choice a writer has when a piece was changed or deleted on another device while there
 * are words on this phone. Keeping the phone's words goes straight to the editor, while giving
 * them up is asked about first, because they are lost with it.
 */
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { ChoiceBox } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { previewOf } from '../writing-rules'
import type { PieceEditor } from './piece-editor'

/** The piece was changed elsewhere since these words were begun. */
export function OtherVersion({ editor, body }: { editor: PieceEditor; body: string }) {
  const look = useNotebook()
  // Pressing the choice only opens the question. The editor hears of it once that is confirmed.
  const takeOther = () =>
    confirmAction('Keep the other version?', 'What you wrote on this phone will be gone.', 'Keep the other', () => {
      tap()
      void editor.takeOther()
    })
  return (
    <ChoiceBox
      icon="git-compare-outline"
      text="This piece also changed on another device. What you wrote on this phone is kept until you choose. The other version begins:"
      choices={[
        { label: "Use this phone's version", onPress: editor.keepMine },
        { label: 'Keep the other version', onPress: takeOther },
      ]}
    >
      <Text numberOfLines={3} style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })}>
        {previewOf(body)}
      </Text>
    </ChoiceBox>
  )
}

type DeletedProps = { editor: PieceEditor; busy: boolean; onGone: () => void }

/** The piece was deleted elsewhere while it was written on here. */
export function Deleted({ editor, busy, onGone }: DeletedProps) {
  // The words are let go before the screen is left: `onGone` waits for the editor, and isn't
  // reached if `letGo` throws.
  const letGo = () =>
    confirmAction('Let it go?', 'What you wrote on this phone will be gone.', 'Let it go', async () => {
      tap()
      await editor.letGo()
      onGone()
    })
  return (
    <ChoiceBox
      icon="trash-outline"
      text="This piece was deleted on another device. What you wrote is still on this phone."
      choices={[
        { label: 'Save it as a new piece', onPress: () => void editor.save() },
        { label: 'Let it go', onPress: letGo },
      ]}
      busy={busy}
    />
  )
}
