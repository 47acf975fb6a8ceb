import { Children, type ComponentRef, type ReactElement, type ReactNode, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FormRoom } from './fields-shut'
import { Gliding } from './motion/gliding'
import { useOutOfReach } from './motion/out-of-reach'
import { Rule } from './notebook/rule'
import { isInUse, onceStill, useHasJustMoved } from './once-still'

type Row = { key: string | null; row: ReactElement; isGone: boolean }

type Props = {
  /** Each has a key. */
  children: ReactNode
  /** A thin line between them. */
  ruled?: boolean
  /** Stands there where there are none. */
  empty?: ReactNode
}

/**
 * Rows that leave once they are dealt with: added, approved, removed. The room of each stays until nobody has pressed anything
 * for a moment. Else the next row would come up under a finger that is on its way to another.
 */
export function StillRows({ children, ruled = false, empty }: Props) {
  const [drawn, setDrawn] = useState<{ of: ReactNode; rows: Row[] }>({ of: null, rows: [] })
  if (drawn.of !== children) setDrawn({ of: children, rows: withRooms(rowsIn(children), drawn.rows) })

  const rooms = drawn.rows.filter(({ isGone }) => isGone).length
  useEffect(() => {
    if (rooms === 0) return
    return onceStill(() => setDrawn(({ of, rows }) => ({ of, rows: rows.filter(({ isGone }) => !isGone) })))
  }, [rooms])

  if (drawn.rows.length === 0) return empty
  return drawn.rows.map(({ key, row, isGone }, place) => (
    <Room key={key} isGone={isGone}>
      {ruled && place > 0 && <Rule />}
      {row}
    </Room>
  ))
}

const rowsIn = (children: ReactNode): Row[] =>
  (Children.toArray(children) as ReactElement[]).map((row) => ({ key: row.key, row, isGone: false }))

/** What has left keeps its room, below what it stood below. */
function withRooms(rows: Row[], before: Row[]): Row[] {
  if (!isInUse()) return rows
  return before.reduce((all, row, place) => {
    if (all.some(({ key }) => key === row.key)) return all
    const above = all.findIndex(({ key }) => key === before[place - 1]?.key)
    return all.toSpliced(above + 1, 0, { ...row, isGone: true })
  }, rows)
}

function Room({ isGone, children }: { isGone: boolean; children: ReactNode }) {
  const view = useRef<ComponentRef<typeof View>>(null)
  const hasJustMoved = useHasJustMoved()
  useOutOfReach(view, isGone)
  return (
    <Gliding style={[styles.room, (isGone || hasJustMoved) && styles.shut, isGone && styles.gone]}>
      <View ref={view} aria-hidden={isGone}>
        {/* A row's main button shuts nothing in the others. */}
        <FormRoom>{children}</FormRoom>
      </View>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  // Beside others, as chips are, a long one is cut.
  room: { maxWidth: '100%' },
  shut: { pointerEvents: 'none' },
  gone: { opacity: 0 },
})
