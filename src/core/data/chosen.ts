/**
 * What a form has chosen by its id, such as a circle or a person, out of those that it draws: nothing is told to somebody whose
 * name isn't on the screen. Null: nobody is chosen, or they have gone from there. Undefined: the list isn't there yet, and the
 * form waits for it.
 *
 *   const circle = chosenAmong(circles, draft.value.circleId)
 *   <PrintedButton label="Start" disabled={circle === undefined} onPress={() => start(circle?.id ?? null)} />
 */
export function chosenAmong<T extends { id: string }>(drawn: readonly T[] | null, id: string | null) {
  if (id === null) return null
  return drawn ? (drawn.find((one) => one.id === id) ?? null) : undefined
}
