const about = (n: number, unit: string) => `in about ${n} ${unit}${n === 1 ? '' : 's'}`

/** When a letter arrives, as words: "in about 2 hours", or "delivered" once it has. */
export function arrivalLabel(deliverAt: string | Date, now = new Date()): string {
  const left = new Date(deliverAt).getTime() - now.getTime()
  if (Number.isNaN(left)) return 'on its way'
  if (left <= 0) return 'delivered'
  const minutes = Math.round(left / 60_000)
  if (minutes <= 5) return 'any minute now'
  if (minutes < 60) return about(minutes, 'minute')
  const hours = Math.round(minutes / 60)
  return hours < 24 ? about(hours, 'hour') : about(Math.round(hours / 24), 'day')
}
