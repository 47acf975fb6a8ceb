import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { lastDone } from '@/core/date-words'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { SKIP_REASONS } from '@/features/habit-rows/streak-rules'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, LinkText, SheetTitle, TextBox, useAction } from '@/ui/screen-kit'
import type { HabitLine } from './list-rules'

type Props = {
  /** The habit as it was when the sheet opened. */
  line: HabitLine
  visible: boolean
  onClose: () => void
  /** Answers whether the day was saved: skipped with a note, or open again with the status null. */
  onSave: (date: string, note: string | null, status: 'skipped' | null) => Promise<boolean>
}

/** Sets the day aside on which it was opened. */
export function SkipSheet({ line, visible, onClose, onSave }: Props) {
  const t = useT()
  const look = useNotebook()
  const [reason, setReason] = useState('')
  const [note, setNote] = useState('')
  const action = useAction({ shown: visible })
  const date = useOpenedDay(async () => reason + note !== '')
  const day = lastDone(date, useToday())

  const close = () => {
    // The words would be gone if they couldn't be saved.
    if (action.busy === null) onClose()
  }
  const save = (status: 'skipped' | null) => {
    const words = [reason, note.trim()].filter(Boolean).join('. ')
    void action.run('save', () => onSave(date, status && (words || null), status), {
      failed: t('habits.saveFailed'),
      close: onClose,
    })
  }

  return (
    <Sheet
      visible={visible}
      onClose={close}
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label={t('habits.cancel')} disabled={action.busy !== null} onPress={close} />
          <PrintedButton label={t('habits.skip.mark')} loading={action.busy !== null} onPress={() => save('skipped')} />
        </ButtonRow>
      }
    >
      <SheetTitle text={t('habits.skip.title', { name: line.habit.name, day })} />
      <Text style={face(look, 'regular', 15, { color: look.inkSoft, lineHeight: 21, marginTop: 6 })}>
        {t('habits.skip.sub', { day })}
      </Text>
      <ChipRow style={styles.reasons}>
        {SKIP_REASONS.map((word) => (
          <Chip
            key={word}
            label={word}
            selected={word === reason}
            onPress={() => setReason(word === reason ? '' : word)}
          />
        ))}
      </ChipRow>
      <TextBox multiline value={note} onChangeText={setNote} placeholder={t('habits.skip.notePlaceholder')} />
      {line.status === 'skipped' && (
        <LinkText
          label={t('habits.skip.clear', { day })}
          tone="quiet"
          onPress={() => save(null)}
          style={styles.clear}
        />
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  reasons: { marginTop: 16, marginBottom: 14 },
  clear: { alignSelf: 'center', marginTop: 18 },
})
