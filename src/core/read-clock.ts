import { plainCode } from './numbers'

/** A typed time of day: "7", "7:30", "7.30", "7 pm" or "7:30 p.m."; null for what is none. */
export function readClock(text: string): { hour: number; minute: number } | null {
  const [, hours, minutes = '0', half] =
    /^(\d{1,2})(?:[:.](\d\d))?\s*(?:([ap])\.?\s?m\.?)?$/i.exec(plainCode(text).trim()) ?? []
  const [hour, minute] = [Number(hours), Number(minutes)]
  if (hours === undefined || minute > 59) return null
  if (!half) return hour < 24 ? { hour, minute } : null
  if (hour < 1 || hour > 12) return null
  return { hour: (hour % 12) + (half.toLowerCase() === 'p' ? 12 : 0), minute }
}
