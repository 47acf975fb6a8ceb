/** How a day went for a plan. */
export const FEELS = [
  { feel: 1, label: 'Hard', emoji: '🌧️' },
  { feel: 2, label: 'Okay', emoji: '⛅' },
  { feel: 3, label: 'Good', emoji: '☀️' },
] as const

/** Whatever else is stored reads as okay. */
export const feelOf = (stored: number) => FEELS.find(({ feel }) => feel === stored) ?? FEELS[1]
