import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { MOOD_LABEL } from '@/features/moods/mood-rules'
import { tap, warn } from '@/ui/haptics'
import { Card, CardHead, Chip, SwitchRow } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft } from '@/ui/screen-kit'
import { itemDraftKey } from '../draft-keys'
import { FEEL_TAGS, HEADS_UP_TAGS, type LibraryItem, MAX_FEEL_TAGS, MAX_HEADS_UP } from '../item-rules'
import type { LibraryNote } from '../lines/notes-store'
import { clearMoment, writeMoment } from '../moments-store'
import { wouldBeComfort } from '../shelves/comfort-rules'
import { hasTag, withoutTag, withTag } from '../tag-rules'
import { notesMoodHint } from './item-words'
import { TagField } from './tag-field'
import type { ItemPage } from './use-item'

const NOT_SAVED = 'Could not save that. Try again.'
const tagLabel = (tag: string) => tag.charAt(0).toUpperCase() + tag.slice(1)

type Props = {
  page: ItemPage
  item: LibraryItem
  thoughts: LibraryNote[]
  timesFinished: number
}

/** How a thing felt, and what somebody wants to be warned of before they meet it again. */
export function FeelCard({ page, item, thoughts, timesFinished }: Props) {
  const today = useToday()
  /** Which of the two lists has no room for one more. */
  const [full, setFull] = useState<'feel' | 'headsUp' | null>(null)
  const { feel_tags: feel, heads_up: headsUp, comfort_excluded: isLeftOut } = item
  const own = headsUp.filter((tag) => !HEADS_UP_TAGS.includes(tag.toLowerCase()))
  const hint = notesMoodHint(thoughts, MOOD_LABEL)

  const refuse = (list: 'feel' | 'headsUp') => {
    warn()
    setFull(list)
    return false
  }

  const toggleFeel = async (tag: string) => {
    const isOn = feel.includes(tag)
    if (!isOn && feel.length >= MAX_FEEL_TAGS) return refuse('feel')
    setFull(null)
    const moment = { itemId: item.id, kind: 'feel_tag', detail: tag, today } as const
    const saved = await page.changeList(
      'feel_tags',
      (stored) => (isOn ? withoutTag(stored, tag) : withTag(stored, tag, MAX_FEEL_TAGS)),
      { otherwise: 'Could not save that tag. Try again.', done: (stored) => hasTag(stored, tag) !== isOn },
    )
    if (saved) void (isOn ? clearMoment : writeMoment)(page.uid, moment)
    return saved
  }

  const toggleHeadsUp = (tag: string) => {
    const isOn = hasTag(headsUp, tag)
    if (!isOn && headsUp.length >= MAX_HEADS_UP) return refuse('headsUp')
    setFull(null)
    return page.changeList(
      'heads_up',
      (stored) => (isOn ? withoutTag(stored, tag) : withTag(stored, tag, MAX_HEADS_UP)),
      { otherwise: NOT_SAVED, done: (stored) => hasTag(stored, tag) !== isOn },
    )
  }

  return (
    <Card style={styles.card}>
      <CardHead title="How it felt" />
      <ChipRow>
        {FEEL_TAGS.map((tag) => (
          <Chip key={tag} label={tagLabel(tag)} selected={feel.includes(tag)} onPress={() => void toggleFeel(tag)} />
        ))}
      </ChipRow>
      {full === 'feel' && <ErrorLine text="Three is the most. Take one off first." />}
      <Soft text="Up to three. Only you see them; they are never counted with anyone else's." size={13} />
      {hint && <Soft text={hint} />}
      <CardHead title="Heads up" />
      <ChipRow>
        {HEADS_UP_TAGS.map((tag) => (
          <Chip
            key={tag}
            label={tagLabel(tag)}
            selected={hasTag(headsUp, tag)}
            onPress={() => void toggleHeadsUp(tag)}
          />
        ))}
        {own.map((tag) => (
          <Chip
            key={tag}
            selected
            removes
            label={tag}
            spoken={`Remove ${tag}`}
            onPress={() => void toggleHeadsUp(tag)}
          />
        ))}
      </ChipRow>
      {full === 'headsUp' && <ErrorLine text="Six heads up tags is the most one thing can hold." />}
      {headsUp.length < MAX_HEADS_UP && (
        <TagField
          placeholder="Your own"
          label="Add this heads up tag"
          draft={itemDraftKey(page.uid, item.id, 'heads up')}
          onAdd={async (tag) => hasTag(headsUp, tag) || toggleHeadsUp(tag)}
        />
      )}
      <Soft text="Private. Only used to keep this out of comfort picks." size={13} />
      {(isLeftOut || wouldBeComfort(item, timesFinished)) && (
        <SwitchRow
          title="Leave this out of Comfort"
          value={isLeftOut}
          onChange={(on) => {
            tap()
            void page.change({ comfort_excluded: on }, NOT_SAVED)
          }}
        />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
