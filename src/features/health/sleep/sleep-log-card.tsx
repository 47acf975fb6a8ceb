/*
 * Keeps the sleep log by two taps, or by typing both times of last night, and then asks how the
 * night was. Which buttons show depends on the open night in the loaded data, so each write is
 * followed by a reload instead of a change made here. Taps, typing and ratings each have their own
 * state for errors. The question about a night lives outside the card, in `night-to-rate`, and
 * shows while no night is open.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Load } from '@/core/data/use-load'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useNow, useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FieldsShut } from '@/ui/fields-shut'
import { Card, CardHead, Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Field, LinkText, useAction, useLastPress } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { goToBed, type loadOpenNight, logNight, rateNight, type SleepLog, wakeUp } from '../nights-store'
import { inBedWords, isLeftOpen, nightFromClocks, QUALITY_WORDS, readNight, wakeDayOf } from '../tool-rules'
import { hasArrived } from '../tool-writes'
import { useTap } from '../tools/use-tools'
import { askHowItWas, askNoMore, askOfTyped, useNightToRate } from './night-to-rate'

type Props = { uid: string; night: Load<Awaited<ReturnType<typeof loadOpenNight>>> }

/** Two taps a night, and last night typed afterwards. */
export function SleepLogCard({ uid, night }: Props) {
  const look = useNotebook()
  const taps = useTap(uid, 'nights')
  const action = useAction()
  const openedOn = useOpenedDay()
  const [typing, setTyping] = useState(false)
  // Kept as typed, and read as clock times when "Save last night" is pressed.
  const [times, setTimes] = useState({ bed: '', wake: '' })
  const today = useToday()
  const now = useNow()
  // Null unless the question was asked for this user and for today.
  const rateFor = useNightToRate(uid, today)
  const ratings = useLastPress<number | null>('night ratings')
  // Null also while nothing is loaded yet, so the card then offers "Going to bed".
  const open = night.data?.open ?? null
  // A failed load with an earlier saved state still shows that state. Without one the card can't
  // tell whether a night is open, so it offers neither button.
  const isUnknown = night.failed && !night.savedAt
  // An error from typing comes before one from a tap. A tap's error is dropped when `hasArrived`
  // finds, from whether a night is open, that the tap did take effect.
  const problem = action.error ?? (hasArrived(taps, ['bed', 'wake'], open !== null) ? null : taps.error)
  const line = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20, marginTop: 6 })

  /** At work until the card shows what was done: the next tap would be refused. */
  const shown = (then?: () => void) => async () => {
    // The reload comes first, so that what follows, such as closing the fields, happens when the
    // card already shows the new state.
    await night.reload()
    then?.()
  }
  /** What was refused has often been done on another phone: the card shows how it stands there. */
  const orLook = async (done: Promise<boolean>) => {
    // Only for a refusal, since `after` has the reload for a tap that went through.
    if (!(await done)) await night.reload()
  }
  // Takes the night as an argument, because the question needs its id after the reload, when it is
  // no longer the open one.
  const wake = (closing: SleepLog) =>
    taps.run('wake', async () => (await wakeUp(closing)).error, {
      after: shown(() => askHowItWas({ uid, night: closing.id, day: today })),
    })
  const rate = async (id: string, quality: number) => {
    // `press` is given true where `rateNight` gives null; any other answer is passed on as it is.
    const stored = await ratings.press(id, null, quality, async (wanted) => (await rateNight(id, wanted)) ?? true)
    // The question stays until the rating is stored, so a failed one can be pressed again with its
    // error below the chips.
    if (stored) askNoMore(id)
  }
  /** What was refused before, typed or tapped, would seem to speak of the night that begins or is typed now. */
  const sayNothing = () => {
    action.say(null)
    taps.say(null)
  }
  const lieDown = () => {
    sayNothing()
    void orLook(taps.run('bed', () => goToBed(uid), { after: shown() }))
  }
  const save = () => {
    sayNothing()
    // Gives nothing usable unless both times can be read; `write` then returns the sentence to
    // show and nothing is sent.
    const ends = readNight(times.bed, times.wake)
    const write = () => {
      if (!ends) return 'Type both times like 23:30 and 7:00.'
      // Clock times carry no date, so the day of waking is worked out from the wake time, the day
      // the screen was opened on and the moment of writing.
      const typed = nightFromClocks(ends.bed, ends.wake, wakeDayOf(ends.wake, openedOn, new Date()))
      // `askOfTyped` moves a waiting question to the new entry if that replaces the night asked
      // about. If night A is waiting and the typed entry B is over A, the chips rate B from then
      // on.
      return logNight(uid, typed.bed, typed.wake, null, askOfTyped)
    }
    const after = shown(() => {
      setTyping(false)
      setTimes({ bed: '', wake: '' })
    })
    // The name 'type' lets the save button show that it is at work, while the fields and "Cancel"
    // are shut for any action.
    void action.run('type', write, { after })
  }
  const type = (words: Partial<typeof times>) => {
    // Changes one field and keeps the other: typing a wake time leaves `bed` as it was.
    setTimes({ ...times, ...words })
    sayNothing()
  }

  return (
    <Card>
      <CardHead title="Sleep log" />
      {isUnknown && <LoadError compact onRetry={night.reload} />}
      {!isUnknown && open && (
        <>
          <Text style={face(look, 'bold', 20, { lineHeight: 26 })}>{inBedWords(open.bed_at, now)}</Text>
          <Text style={line}>
            {isLeftOpen(open.bed_at, now)
              ? 'That is over 20 hours ago, so this night is not kept. Tap to begin a new one.'
              : 'Tap when you get up and the night is kept.'}
          </Text>
          <PrintedButton
            once
            icon="sunny-outline"
            label="I'm up"
            loading={taps.busy !== null}
            onPress={() => void orLook(wake(open))}
            style={styles.button}
          />
        </>
      )}
      {!isUnknown && !open && (
        <>
          <Text style={[line, styles.first]}>Tap when you go to bed, and again when you get up.</Text>
          <View style={styles.row}>
            <PrintedButton
              once
              icon="moon-outline"
              label="Going to bed"
              loading={taps.busy !== null}
              onPress={lieDown}
            />
            <LinkText
              label={typing ? 'Cancel' : 'Type last night'}
              disabled={action.busy !== null}
              style={styles.middle}
              onPress={() => {
                // Cancelling keeps the typed times, so opening the fields again brings them back.
                setTyping(!typing)
                sayNothing()
              }}
            />
          </View>
          {typing && (
            <View style={styles.block}>
              <FieldsShut value={action.busy !== null}>
                <View style={styles.fields}>
                  <Clock label="Went to bed" example="23:30" value={times.bed} onChange={(bed) => type({ bed })} />
                  <Clock label="Got up" example="7:00" value={times.wake} onChange={(up) => type({ wake: up })} />
                </View>
              </FieldsShut>
              <PrintedButton
                small
                label="Save last night"
                loading={action.busy === 'type'}
                disabled={action.busy !== null}
                onPress={save}
              />
            </View>
          )}
        </>
      )}
      {rateFor && !open && (
        <View style={styles.block}>
          <Text style={face(look, 'medium', 14, { lineHeight: 20, marginBottom: 10 })}>
            How was it? Only if you want to say.
          </Text>
          <ChipRow>
            {QUALITY_WORDS.map((word, at) => (
              <Chip
                key={word}
                label={word}
                selected={ratings.shown(rateFor, null) === at + 1}
                onPress={() => void rate(rateFor, at + 1)}
              />
            ))}
          </ChipRow>
          <ErrorLine text={ratings.errorOf(rateFor)} />
        </View>
      )}
      {problem && (
        <View style={styles.block}>
          <ErrorLine text={problem} />
        </View>
      )}
    </Card>
  )
}

type ClockProps = { label: string; example: string; value: string; onChange: (text: string) => void }

/**
 * Stands outside the card on purpose: a component defined within it would be a new one at each
 * render, and the field would lose focus while typing.
 */
const Clock = ({ label, example, value, onChange }: ClockProps) => (
  <Field
    label={label}
    value={value}
    placeholder={example}
    keyboardType="numbers-and-punctuation"
    maxLength={10}
    onChangeText={onChange}
    style={styles.field}
  />
)

/**
 * `first` comes after `line` in its array, so its 0 overrides the margin of 6 there.
 */
const styles = StyleSheet.create({
  first: { marginTop: 0 },
  block: { marginTop: 16 },
  button: { marginTop: 14 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16, marginTop: 14 },
  middle: { alignSelf: 'center' },
  fields: { flexDirection: 'row', gap: 12 },
  field: { flex: 1 },
})
