import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { StepButton, TextBox } from '@/ui/screen-kit'
import { TAG_LENGTH } from '../item-rules'
import { cleanTag } from '../tag-rules'

type Props = {
  placeholder: string
  /** Of the button, for a screen reader. */
  label: string
  /** Under which the phone keeps a word that was typed and not added: whoever comes back finds it there. */
  draft: string
  /** Answers whether it was saved; else the words come back. */
  onAdd: (tag: string) => Promise<boolean>
}

const EMPTY = { text: '' }

/** Takes one label after another. */
export function TagField({ placeholder, label, draft, onAdd }: Props) {
  const { value, change } = useDraft(draft, EMPTY)
  /** Others that couldn't be saved: each comes back as soon as the field is empty. */
  const [unsaved, setUnsaved] = useState<string[]>([])
  const text = value.text || (unsaved[0] ?? '')
  const tag = cleanTag(text)
  const write = (typed: string) => {
    if (!value.text) setUnsaved(unsaved.slice(1))
    change({ text: typed })
  }
  const add = async () => {
    if (!tag) return
    write('')
    if (await onAdd(tag)) return
    if (change({}).text) setUnsaved((all) => [...all, tag])
    else change({ text: tag })
  }
  return (
    <View style={styles.row}>
      <TextBox
        placeholder={placeholder}
        value={text}
        onChangeText={write}
        maxLength={TAG_LENGTH}
        autoCorrect={false}
        returnKeyType="done"
        submitBehavior="submit"
        onSubmitEditing={add}
        style={styles.box}
      />
      <StepButton icon="add" label={label} disabled={!tag} onPress={add} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  box: { flex: 1 },
})
