import { useState } from 'react'
import { clearDraft } from '@/core/data/drafts'
import { useLeftWords } from '@/core/data/use-left-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Card, CardHead } from '@/ui/notebook-kit'
import { LinkText, Soft } from '@/ui/screen-kit'

type Props = {
  title: string
  /** The key of the form's draft, and which of its fields hold the words, or what reads them there. */
  draft: string
  field: string | string[] | ((draft: unknown) => string)
}

/** What somebody was writing when its place went, as when the task was deleted or they were taken out of the goal. */
export function KeptWords({ title, draft, field }: Props) {
  const look = useNotebook()
  const [words, setWords] = useState('')
  useLeftWords(draft, (left) => {
    const found = [field].flat().map((one) => (typeof one === 'string' ? wordsIn(left, one) : one(left)))
    setWords(found.filter(Boolean).join('\n'))
  })
  if (!words) return null
  const clear = () => {
    tap()
    setWords('')
    void clearDraft(draft)
  }
  return (
    <Card style={{ gap: 8 }}>
      <CardHead title={title} />
      <Soft text="This wasn't saved, and can't be any more. You can still copy it." />
      <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
        {words}
      </Text>
      <LinkText tone="quiet" label="Clear" spoken={`Clear: ${title}`} onPress={clear} />
    </Card>
  )
}

/** A new thing's draft holds a field as it is, a stored one's with what was changed there. */
export function wordsIn(draft: unknown, field: string): string {
  const found = (draft as Record<string, unknown>)[field]
  const words = typeof found === 'object' && found !== null && 'now' in found ? found.now : found
  return typeof words === 'string' ? words.trim() : ''
}
