import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { appear, Gliding } from '@/ui/motion-kit'
import { PressDim } from '@/ui/notebook/press-dim'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Soft, UndoLine } from '@/ui/screen-kit'
import { friendlyDay, type LibraryItem, STATUS_META } from '../item-rules'
import { StatusChips } from '../status-chips'
import { UpNextToggle } from '../up-next/up-next-toggle'
import { DateSheet } from './date-sheet'
import { spanLine } from './item-words'
import type { ItemPage } from './use-item'
import type { useMoves } from './use-moves'

type Props = { page: ItemPage; item: LibraryItem; moves: ReturnType<typeof useMoves> }

/** Where one is with a thing: its status, its dates and its place in Up next. */
export function StatusCard({ page, item, moves }: Props) {
  const today = useToday()
  const [picking, setPicking] = useState<'started_on' | 'finished_on' | null>(null)
  const { started_on, finished_on } = item
  const span = spanLine(item, today)

  const pick = (day: string | null) => {
    setPicking(null)
    if (!picking || day === item[picking]) return
    const dates = { started_on, finished_on, [picking]: day }
    if (dates.started_on && dates.finished_on && dates.started_on > dates.finished_on) {
      return void page.refuse(
        picking === 'started_on'
          ? 'The start cannot be after the finish. Change the finish first.'
          : 'The finish date cannot be before the start date.',
      )
    }
    void page.change({ [picking]: day }, 'Could not save the date. Try again.')
  }

  return (
    <Card>
      <CardHead title="Where you are with it" />
      <View style={styles.content}>
        <StatusChips chosen={item.status} disabled={moves.busy} onChoose={moves.move} />
        {moves.movedTo && (
          <Gliding entering={appear()}>
            <UndoLine
              text={`Moved to ${STATUS_META[moves.movedTo].label.toLowerCase()}.`}
              onUndo={moves.undo}
              disabled={moves.busy}
            />
          </Gliding>
        )}
        <Gliding style={styles.dates}>
          <DateTile label="Started" day={started_on} today={today} onPress={() => setPicking('started_on')} />
          <DateTile label="Finished" day={finished_on} today={today} onPress={() => setPicking('finished_on')} />
        </Gliding>
        {span && (
          <Gliding>
            <Soft text={span} size={13.5} />
          </Gliding>
        )}
      </View>
      <UpNextToggle
        uid={page.uid}
        item={item}
        waits={picking !== null}
        onChanged={(place) => page.put({ up_next_pos: place })}
      />
      <DateSheet
        visible={picking !== null}
        onClose={() => setPicking(null)}
        title={picking === 'finished_on' ? 'When you finished' : 'When you started'}
        value={picking && item[picking]}
        first={picking === 'finished_on' ? started_on : null}
        canClear
        onPick={pick}
      />
    </Card>
  )
}

type TileProps = { label: string; day: string | null; today: string; onPress: () => void }

function DateTile({ label, day, today, onPress }: TileProps) {
  const look = useNotebook()
  return (
    <PressDim
      scaleTo={0.97}
      role="button"
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.tile, { backgroundColor: look.page, borderColor: look.line }]}
    >
      <Text style={kicker(look)}>{label}</Text>
      <View style={styles.day}>
        <Icon name="calendar-outline" size={15} color={day ? look.ink : look.amberText} />
        <Text style={face(look, 'semibold', 14.5, { ...styles.shrinks, color: day ? look.ink : look.amberText })}>
          {day ? friendlyDay(day, today) : 'Add date'}
        </Text>
      </View>
    </PressDim>
  )
}

const styles = StyleSheet.create({
  content: { gap: 12 },
  dates: { flexDirection: 'row', gap: 10 },
  tile: { flex: 1, minHeight: 62, justifyContent: 'center', gap: 5, padding: 12, borderWidth: 1, borderRadius: 14 },
  day: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrinks: { flexShrink: 1 },
})
