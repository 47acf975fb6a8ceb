import { Fragment, type ReactNode, useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useVisit } from '@/core/use-visit'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion/gliding'
import { Pressable } from '@/ui/pressable'
import { Card, CardHead } from './card'
import { Close } from './close'
import { Rule } from './rule'

export type CardRow = { key: string; done?: boolean; row: ReactNode }

type Props = {
  title: string
  /** A count: "2 of 5". */
  right?: string
  /** Where the whole of it stands. */
  onPress?: () => void
  /** One below the other. What was done before this visit is folded into one line, and so is what's too many. */
  rows?: CardRow[]
  /** How many rows stand there at first. */
  most?: number
  /** A thin line between the rows. */
  ruled?: boolean
  /** Below the rows. */
  children?: ReactNode
}

/** A card among those of many features, no higher than its share of the page. */
export function TodayCard({ title, right, onPress, rows = [], most = 3, ruled = false, children }: Props) {
  const { shown, folded, unfolded, turn } = useFolded(rows, most)
  return (
    <Close.Provider value={true}>
      <Card>
        <CardHead title={title} right={right} onPress={onPress} />
        <View>
          {shown.map(({ key, row }, place) => (
            <Fragment key={key}>
              {ruled && place > 0 && <Rule />}
              <Gliding>{row}</Gliding>
            </Fragment>
          ))}
          {(folded.length > 0 || unfolded) && (
            <FoldLine text={unfolded ? 'Show fewer' : foldWords(folded)} unfolded={unfolded} onPress={turn} />
          )}
        </View>
        {children}
      </Card>
    </Close.Provider>
  )
}

/** "2 done and 3 more". */
export function foldWords(folded: readonly Pick<CardRow, 'done'>[]): string {
  const done = folded.filter((row) => row.done).length
  const more = folded.length - done
  if (done === 0) return `and ${more} more`
  return more === 0 ? `${done} done` : `${done} done, and ${more} more`
}

type FoldProps = { text: string; unfolded: boolean; onPress: () => void }

/** What the rows of a card are folded into. */
export function FoldLine({ text, unfolded, onPress }: FoldProps) {
  const look = useNotebook()
  return (
    <Pressable role="button" aria-expanded={unfolded} hitSlop={8} onPress={onPress} style={styles.fold}>
      <Text style={face(look, 'semibold', 13, { lineHeight: 18, color: look.inkSoft })}>{text}</Text>
      <Icon name={unfolded ? 'chevron-up' : 'chevron-down'} size={14} color={look.inkSoft} />
    </Pressable>
  )
}

/** What is ticked here keeps its place until the next visit, so that it can be taken back where it stood. */
function useFolded(rows: CardRow[], most: number) {
  const [unfolded, setUnfolded] = useState(false)
  const [seen, setSeen] = useState<ReadonlySet<string>>(new Set())
  useVisit(useCallback(() => () => setSeen(new Set()), []))
  const fresh = rows.filter(({ key, done }) => !done && !seen.has(key))
  if (fresh.length > 0) setSeen(new Set([...seen, ...fresh.map(({ key }) => key)]))

  const standing = rows.filter(({ key, done }) => !done || seen.has(key)).slice(0, most)
  return {
    shown: unfolded ? rows : standing,
    folded: rows.filter((row) => !standing.includes(row)),
    unfolded,
    turn: () => setUnfolded(!unfolded),
  }
}

const styles = StyleSheet.create({
  fold: { minHeight: 32, flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start', gap: 4 },
})
