import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { within } from '@/core/cut-text'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { ListPage } from '@/ui/list-page'
import { rise } from '@/ui/motion-kit'
import { Card, CardHead, PageHeader } from '@/ui/notebook-kit'
import { goBack, SectionLabel, Soft } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import { useOnceStill } from '@/ui/use-once-still'
import { useWithinPress } from '@/ui/within-press'
import { Hideable } from '../hideable'
import { type Amounts, useAmounts } from '../use-amounts'
import { AddOweCard } from './add-owe-card'
import { OweRow } from './owe-row'
import { byPerson, type OweRecord, openTotals } from './owe-rules'
import { type Owe, useOwe } from './use-owe'

/** What was lent to others and borrowed from them. */
export default function OweScreen() {
  const uid = useUserId()
  const today = useToday()
  const [showsSettled, setShowsSettled] = useState(false)
  const owe = useOwe(uid, today, showsSettled)
  const amounts = useAmounts(owe.prefs?.options.hideAmounts ?? true)
  const { notes, settled, settledCount } = owe
  const row = (note: OweRecord) => (
    <OweRow
      note={note}
      today={today}
      amounts={amounts}
      busy={owe.rows.isBusy(note.id)}
      error={owe.rows.errorOf(note.id)}
      onSettle={() => owe.settle(note)}
      onRemove={
        note.settledOn
          ? () =>
              !owe.rows.isBusy(note.id) &&
              confirmAction('Remove this?', 'It is gone for good.', 'Remove', () => owe.remove(note))
          : undefined
      }
    />
  )

  return (
    <ListPage
      header={<PageHeader title="Lent and borrowed" eyebrow="Private to you" onBack={() => goBack('/money')} />}
      load={owe.load}
      data={showsSettled && settled.data?.state === 'ready' ? settled.data.value : []}
      renderItem={({ item }) => <Card style={styles.settled}>{row(item)}</Card>}
      above={
        owe.isMissing ? (
          <Card>
            <Soft text="This isn't ready on your account yet. It'll appear here soon." />
          </Card>
        ) : (
          owe.load.data &&
          notes && (
            <>
              <Soft text="Only for you. Nobody you name is told or linked." style={styles.intro} />
              <Animated.View entering={rise()}>
                <AddOweCard uid={uid} today={today} owe={owe} amounts={amounts} />
              </Animated.View>
              <Sums notes={notes} amounts={amounts} />
              <SectionLabel text="Open" />
              <StillRows
                empty={<Soft text={settledCount > 0 ? 'Nothing open.' : 'Nothing added yet.'} style={styles.intro} />}
              >
                {notes.length > 0 && (
                  <Animated.View key="open" entering={rise(3)}>
                    <Card>
                      <StillRows ruled>
                        {notes.map((note) => (
                          <View key={note.id}>{row(note)}</View>
                        ))}
                      </StillRows>
                    </Card>
                  </Animated.View>
                )}
              </StillRows>
              {settledCount > 0 && (
                <SectionLabel
                  text="Settled"
                  right={String(settledCount)}
                  open={showsSettled}
                  onPress={() => {
                    tap()
                    setShowsSettled(!showsSettled)
                  }}
                />
              )}
              {showsSettled && settled.failed && <LoadError compact onRetry={settled.reload} />}
            </>
          )
        )
      }
    />
  )
}

/** What is open in all, and with each person. */
function Sums({ notes: all, amounts }: { notes: Owe['notes'] & object; amounts: Amounts }) {
  // They stand above the rows that are settled one right after another. What is added counts at once.
  const before = useOnceStill(all)
  const notes = all.length < before.length ? before : all
  const people = byPerson(notes)
  const lines = openTotals(notes).flatMap(({ currency, lent, borrowed }) => [
    ...(lent > 0 ? [{ words: 'Others owe you', amount: amounts.write(lent, currency) }] : []),
    ...(borrowed > 0 ? [{ words: 'You owe', amount: amounts.write(borrowed, currency) }] : []),
  ])
  if (lines.length === 0) return null
  return (
    <Animated.View entering={rise(1)}>
      <Hideable amounts={amounts}>
        <View style={styles.totals}>
          {lines.map((line) => (
            <Sum key={`${line.words} ${line.amount}`} {...line} />
          ))}
        </View>
      </Hideable>
      {people.length > 0 && (
        <Card>
          <CardHead title="By person" />
          <Hideable amounts={amounts}>
            <View style={styles.people}>
              {people.map(({ person, currency, netMinor }) => (
                <Sum
                  key={`${person} ${currency}`}
                  words={netMinor > 0 ? `${within(person)} owes you` : `You owe ${person}`}
                  amount={amounts.write(Math.abs(netMinor), currency)}
                />
              ))}
            </View>
          </Hideable>
        </Card>
      )}
    </Animated.View>
  )
}

/** A sentence that ends in an amount, which stands below the others. */
function Sum({ words, amount }: { words: string; amount: string }) {
  const look = useNotebook()
  return (
    <View accessible={!useWithinPress()} style={styles.sum}>
      {/* Read on or copied, it is one sentence. */}
      <Soft size={14.5} text={`${words} `} style={styles.words} />
      <Text style={face(look, 'semibold', 14.5, { lineHeight: 21, fontVariant: ['tabular-nums'] })}>{amount}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 14 },
  sum: { flexDirection: 'row', gap: 12 },
  words: { flex: 1 },
  totals: { gap: 4, marginBottom: 14 },
  people: { gap: 6 },
  settled: { marginBottom: 8 },
})
