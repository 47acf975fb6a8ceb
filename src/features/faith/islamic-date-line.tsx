/*
 * Shows one line with the Islamic date and the day's marks, or nothing while the settings aren't
 * ready, the calendar is off or the date can't be read.
 */
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { islamicDate, islamicLabel, islamicMarks, nearestRamadan } from './islamic-dates'
import { useFaith } from './use-faith'

/** The Islamic date of a day, for whoever wants it under its title. */
export function IslamicDateLine({ date }: { date: string }) {
  const look = useNotebook()
  const faith = useFaith(useUserId())
  if (faith.data?.state !== 'ready' || !faith.data.value.settings.hijriOn) return null
  const { settings, years } = faith.data.value
  const options = { ramadan: nearestRamadan(years, date), moonShift: settings.moonShift }
  const islamic = islamicDate(date, options)
  if (!islamic) return null
  // Fridays are left out, and `heavy` drops the nights of Ramadan's last third. The shared options
  // keep marks and date on the same calendar.
  const marks = islamicMarks(date, { ...options, jumuah: false, heavy: true, shabEBarat: settings.shabEBarat })
  const line = [islamicLabel(islamic), ...marks.map(({ label }) => label)].join(' · ')
  return (
    <Text numberOfLines={marks.length + 1} style={face(look, 'medium', 12, { lineHeight: 17, color: look.inkSoft })}>
      {line}
    </Text>
  )
}
