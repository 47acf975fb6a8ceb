import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tellSessionAgain } from '@/core/session/follow'
import { askForReminders } from '@/features/notifications/nudges'
import { useRefused } from '@/features/notifications/use-refused'
import { Card, Chip, Rule, SwitchRow } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, StepButton } from '@/ui/screen-kit'
import {
  clampOffsets,
  METHODS,
  OFFSET_LIMIT,
  type Place,
  PRAYER_LABEL,
  PRAYERS,
  type Prayer,
  type Rules,
} from '../faith-keys'
import { prayerTimes, timeIn, timeSettings } from '../prayers/prayer-times'
import { fastDayOn } from '../ramadan/ramadan-rules'
import type { FaithControls } from './use-faith-settings'

/** How times are worked out in the person's place, and at which of them they are reminded. */
export function PrayerSettings({ place, settings, years, apply, errorOf }: FaithControls & { place: Place }) {
  const look = useNotebook()
  const today = useToday()
  const inRamadan = years.some((year) => fastDayOn(year, today) !== null)
  const now = timeSettings(place, settings, inRamadan)
  const day = prayerTimes(today, place, now)
  const { remind, offsets } = settings
  const [isRefused, setRefused] = useRefused()

  // The first choice keeps what was usual in the country beside it.
  const choose = (rule: Partial<Rules>) =>
    void apply('method', { method: now.method, hanafiAsr: now.hanafiAsr, ...rule })
  const move = (prayer: Prayer, minutes: number) =>
    void apply('offsets', { offsets: clampOffsets({ ...offsets, [prayer]: minutes }) })
  const toggle = async (prayer: Prayer) => {
    const isOn = remind.includes(prayer)
    const saving = apply('remind', { remind: PRAYERS.filter((one) => (one === prayer ? !isOn : remind.includes(one))) })
    if (isOn) return
    const isAllowed = await askForReminders()
    setRefused(!isAllowed)
    if (!isAllowed) return
    // What was saved before the phone agreed has laid none.
    await saving
    tellSessionAgain()
  }

  return (
    <Card>
      <Text style={[kicker(look), styles.kicker]}>Method</Text>
      <ChipRow>
        {METHODS.map(({ key, label }) => (
          <Chip small key={key} label={label} selected={key === now.method} onPress={() => choose({ method: key })} />
        ))}
      </ChipRow>
      <SwitchRow title="Hanafi Asr: later Asr" value={now.hanafiAsr} onChange={(on) => choose({ hanafiAsr: on })} />
      <ErrorLine text={errorOf('method')} />
      {day && (
        <>
          <Soft
            size={13}
            text="Your mosque may use different times. Use theirs if you prefer: tap a time to change it by up to 10 minutes"
          />
          {PRAYERS.map((prayer) => {
            const minutes = offsets[prayer] ?? 0
            const label = PRAYER_LABEL[prayer]
            return (
              <View key={prayer} style={styles.row}>
                <Text style={face(look, 'semibold', 15, { flex: 1, lineHeight: 21 })}>
                  {`${label}  ${timeIn(day.times[prayer], day.tz)}`}
                </Text>
                <StepButton
                  icon="remove"
                  label={`${label} a minute earlier`}
                  disabled={minutes <= -OFFSET_LIMIT}
                  onPress={() => move(prayer, minutes - 1)}
                />
                <Text style={face(look, 'regular', 13, styles.minutes)}>
                  {`${minutes > 0 ? '+' : ''}${minutes} min`}
                </Text>
                <StepButton
                  icon="add"
                  label={`${label} a minute later`}
                  disabled={minutes >= OFFSET_LIMIT}
                  onPress={() => move(prayer, minutes + 1)}
                />
              </View>
            )
          })}
          <ErrorLine text={errorOf('offsets')} />
        </>
      )}
      <Rule />
      <Text style={[kicker(look), styles.kicker]}>Remind me at:</Text>
      <ChipRow>
        {PRAYERS.map((prayer) => (
          <Chip
            small
            key={prayer}
            label={PRAYER_LABEL[prayer]}
            selected={remind.includes(prayer)}
            onPress={() => void toggle(prayer)}
          />
        ))}
      </ChipRow>
      {remind.includes('fajr') && (
        <SwitchRow
          title="Remind me for Fajr even in quiet hours"
          value={settings.fajrInQuiet}
          onChange={(on) => void apply('remind', { fajrInQuiet: on })}
        />
      )}
      <ErrorLine text={errorOf('remind')} />
      {isRefused && remind.length > 0 && (
        <Soft text="Notifications are off for Wendlow. Turn them on in your phone's settings to get these reminders." />
      )}
      {!day && <Soft text="Times show here once they are ready." />}
      <Soft size={13} text="Android may delay a reminder when battery saver is on." style={styles.note} />
    </Card>
  )
}

const styles = StyleSheet.create({
  kicker: { marginTop: 6, marginBottom: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 48 },
  minutes: { minWidth: 54, textAlign: 'center', lineHeight: 18 },
  note: { marginTop: 10 },
})
