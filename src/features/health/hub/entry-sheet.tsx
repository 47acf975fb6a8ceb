import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton, Rule } from '@/ui/notebook-kit'
import { ChipRow, Field, LinkText, SectionLabel, SheetTitle, useAction } from '@/ui/screen-kit'
import { dayName, sourceWord } from '../frame/words'
import { checkValue, type MetricKey } from '../health-rules'
import { clearManual, saveMetric, saveTyped } from '../metrics-store'
import type { HubData, SeriesPoint } from '../series/types'
import { METRICS } from './metrics'

type Props = {
  visible: boolean
  metric: MetricKey
  day: string
  onDay: (day: string) => void
  hub: HubData
  uid: string
  /** What was typed for this number before and not saved. */
  draft: string
  onDraft: (text: string) => void
  onClose: () => void
  /** Shows on the page what is stored by now. The sheet stays open until then. */
  reload: () => Promise<void>
}

const RECENT = 10
const NEWER = 'Another number was saved for this day meanwhile. Save again to put yours in its place.'

/** Says when a typed number won't show, or what it would stand in place of. */
function noteOf(metric: MetricKey, hub: HubData, shown: SeriesPoint | undefined): string | null {
  // Also what another phone has counted stands before a typed number.
  if (metric === 'steps' && (hub.granted.includes('Steps') || shown?.source === 'health_connect')) {
    return 'Health Connect counts your whole day, so a typed number only shows when it has none.'
  }
  if (shown?.source !== 'health_connect' || shown.value === null) return null
  return `Health Connect says ${METRICS[metric].write(shown.value)}. Type the right number if that is wrong.`
}

/** Today's or yesterday's number, typed by hand. */
export function EntrySheet({ visible, metric, day, onDay, hub, uid, draft, onDraft, onClose, reload }: Props) {
  const look = useNotebook()
  const action = useAction({ shown: visible })
  const { title, series, keyboard, example, hint, read, write } = METRICS[metric]
  const days = series(hub)
  const shown = days.find(({ date }) => date === day)
  const note = noteOf(metric, hub, shown)
  // The page may load anew beneath the sheet: what came since counts as seen once the person was told.
  const [seen, setSeen] = useState<SeriesPoint[] | null>(days)
  const known = days.filter(({ value }) => value !== null).reverse()

  const after = async () => {
    await reload()
    onDraft('')
  }
  const save = () => {
    const value = read(draft)
    const problem = checkValue(metric, value)
    const write = async () => {
      if (problem || value === null) return problem ?? false
      // A typed number behind the counted steps shows nowhere.
      if (metric === 'steps' && shown?.source === 'health_connect')
        return (await saveMetric(uid, day, metric, value, 'manual')) === null
      const typed = (seen ?? days).find(({ date, source }) => date === day && source === 'manual')
      const saved = await saveTyped(uid, day, metric, value, [typed?.value ?? null])
      if (saved.state === 'failed' && saved.why === 'newer') setSeen(null)
      return saved
    }
    void action.run('save', write, { failed: { newer: NEWER }, after, close: onClose })
  }
  const remove = () =>
    action.run('remove', async () => (await clearManual(uid, day, metric)) === null, {
      failed: 'Could not remove it. Check your connection and try again.',
      after,
      close: onClose,
    })

  return (
    <Sheet
      visible={visible}
      onClose={() => action.busy === null && onClose()}
      error={action.error}
      foot={
        <ButtonRow>
          {shown?.source === 'manual' && (
            <LinkText tone="quiet" label="Remove my number" disabled={action.busy !== null} onPress={remove} />
          )}
          <PrintedButton
            label={`Save for ${dayName(day, hub.today).toLowerCase()}`}
            disabled={draft.trim() === '' || action.busy !== null}
            loading={action.busy === 'save'}
            onPress={save}
          />
        </ButtonRow>
      }
    >
      <SheetTitle text={title} />
      {note && <Text style={face(look, 'regular', 13.5, { ...styles.note, color: look.inkSoft })}>{note}</Text>}
      <ChipRow style={styles.days}>
        {[hub.today, shiftDay(hub.today, -1)].map((one) => (
          <Chip
            key={one}
            label={dayName(one, hub.today)}
            selected={one === day}
            onPress={() => {
              onDay(one)
              action.say(null)
            }}
          />
        ))}
      </ChipRow>
      <Field
        autoFocus
        editable={action.busy === null}
        label={title}
        hint={hint}
        value={draft}
        placeholder={example}
        keyboardType={keyboard}
        maxLength={10}
        onChangeText={(text) => {
          onDraft(text)
          action.say(null)
        }}
        onSubmitEditing={() => draft.trim() !== '' && save()}
      />
      {known.length > 0 && <SectionLabel text="Recent days" />}
      {known.slice(0, RECENT).map(({ date, value, source }, at) => (
        <View key={date}>
          {at > 0 && <Rule />}
          <View style={styles.row}>
            <Text style={face(look, 'regular', 14, styles.day)}>{dayName(date, hub.today)}</Text>
            <Text style={face(look, 'semibold', 14)}>{write(value ?? 0)}</Text>
            <Text style={face(look, 'regular', 12.5, { ...styles.source, color: look.inkSoft })}>
              {sourceWord(source)}
            </Text>
          </View>
        </View>
      ))}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  note: { lineHeight: 19, marginTop: 8 },
  days: { marginTop: 14, marginBottom: 16 },
  // Large letters need a second line for where the number comes from.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10, paddingVertical: 1 },
  day: { flexGrow: 1 },
  source: { minWidth: 104, marginLeft: 'auto', textAlign: 'right' },
})
