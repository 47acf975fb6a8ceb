import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, TextBox, useAction } from '@/ui/screen-kit'
import { Piece } from './frame'

const answered = () => new Promise((done) => setTimeout(done, 600))

/** A whole small form: what is typed outlives the screen, and a press writes once. Every second save fails. */
export function FormGallery() {
  const draft = useDraft('wendlow:gallery:draft', { line: '' })
  const action = useAction()
  const [saves, setSaves] = useState(0)
  const save = () =>
    action.run('save', async () => {
      const sent = draft.value
      await answered()
      setSaves(saves + 1)
      if (saves % 2 === 1) return false
      await draft.drop(sent)
      return true
    })
  return (
    <Piece name="useDraft, useAction">
      <Card>
        <TextBox
          value={draft.value.line}
          onChangeText={(line) => draft.change({ line })}
          placeholder="Leave, and come back"
        />
        <ErrorLine text={action.error} />
        <QuietButton
          label="Save"
          saving={action.busy !== null}
          disabled={action.busy !== null}
          onPress={save}
          style={{ alignSelf: 'flex-start', marginTop: 12 }}
        />
      </Card>
    </Piece>
  )
}
