import { useState } from 'react'
import { useToday } from '@/core/day/use-today'

/** Today. While somebody writes it stays the day on which they began: midnight takes no words from under their fingers. */
export function useTodayUnless(writing: boolean): string {
  const today = useToday()
  const [day, setDay] = useState(today)
  if (!writing && day !== today) setDay(today)
  return writing ? day : today
}
