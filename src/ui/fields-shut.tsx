import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'

/**
 * Around a form whose words are on their way: nothing can be typed or chosen in it then. A word or chip that was changed in
 * that moment would be lost, or left over as a second entry. "but lines": a line that enters what is typed takes the next
 * entry meanwhile, and keeps its keyboard.
 *
 * Sheets, pages and cards shut by themselves what stands in them while their main button works (`FormRoom`). It is given by
 * hand where another button saves, or a card's lines must wait, too.
 */
export const FieldsShut = createContext<boolean | 'but lines'>(false)

type Count = (change: (working: number) => number) => void
const IDLE = { isWorking: false, count: (() => {}) as Count }
const Working = createContext(IDLE)

/** For a main button: the form that it ends is shut while it works. */
export function useShutsForm(isWorking: boolean) {
  const { count } = useContext(Working)
  useEffect(() => {
    if (!isWorking) return
    count((working) => working + 1)
    return () => count((working) => working - 1)
  }, [isWorking, count])
}

/** Holds a form together with its main button. */
export function FormRoom({ children }: { children: ReactNode }) {
  const [working, count] = useState(0)
  return <Working value={{ isWorking: working > 0, count }}>{children}</Working>
}

/** Around a form's last buttons: what is still drawn of them as they go, or after that, shuts nothing. */
export function FormEnd({ isOver, children }: { isOver: boolean; children: ReactNode }) {
  const room = useContext(Working)
  return <Working value={isOver ? IDLE : room}>{children}</Working>
}

/** The part of it that is shut while the button works; with `lines`, all but those that take the next entry. */
export function FormFields({ lines = false, children }: { lines?: boolean; children: ReactNode }) {
  const { isWorking } = useContext(Working)
  const isShut = useContext(FieldsShut)
  return (
    <FieldsShut value={isWorking ? (lines && isShut !== true ? 'but lines' : true) : isShut}>{children}</FieldsShut>
  )
}

/** What opens over a form, such as a question that its save asks, isn't part of it. */
export const OutOfForm = ({ children }: { children: ReactNode }) => (
  <FieldsShut value={false}>
    <FormRoom>{children}</FormRoom>
  </FieldsShut>
)
