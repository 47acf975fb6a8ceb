import { useState } from 'react'

/** What was loaded last, until the next day's answer is there: a sheet that was opened above it stays open at midnight. */
export function useLatest<T>(data: T | null): T | null {
  const [latest, setLatest] = useState(data)
  if (data !== null && data !== latest) setLatest(data)
  return data ?? latest
}
