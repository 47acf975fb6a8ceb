import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { StepButton, TextBox } from '@/ui/screen-kit'
import { TAG_LENGTH } from '../item-rules'
import { cleanTag } from '../tag-rules'

type Props = {
  placeholder: string
  /** Of the button, for a screen reader. */
  label: string
  /** Answers whether it was saved; else the words come back. */
  onAdd: (tag: string) => Promise<boolean>
}

/** Takes one label after another. */
export function TagField({ placeholder, label, onAdd }: Props) {
  const [text, setText] = useState('')
  /** Those that couldn't be saved: each comes back as soon as the field is empty. */
  const [unsaved, setUnsaved] = useState<string[]>([])
  const [next, ...others] = unsaved
  if (next && text === '') {
    setText(next)
    setUnsaved(others)
  }
  const tag = cleanTag(text)
  const add = async () => {
    if (!tag) return
    setText('')
    if (!(await onAdd(tag))) setUnsaved((all) => [...all, tag])
  }
  return (
    <View style={styles.row}>
      <TextBox
        placeholder={placeholder}
        value={text}
        onChangeText={setText}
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
