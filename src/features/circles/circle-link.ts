type Told = {
  /** Stands as the title until the circle has loaded. */
  name?: string
  /** "1" opens the day's question to be answered. */
  answer?: '1'
  /** What didn't save when the circle was made, by `unsavedParam`, and the habit to offer again. */
  unsaved?: string
  wantHabit?: string
  wantSource?: string
}

/** The path of a circle's page. */
export function circlePath(id: string, told: Told = {}): string {
  const query = Object.entries(told).flatMap(([key, value]) => (value ? `${key}=${encodeURIComponent(value)}` : []))
  return [`/circle/${id}`, query.join('&')].filter(Boolean).join('?')
}
