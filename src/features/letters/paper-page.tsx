import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { type Paper, paperFor, stampEmoji } from './letter-looks'

/** The colours of a letter's paper as the look has them now. */
export const usePaper = (stationery: string): Paper => paperFor(stationery, useNotebook())

type Props = Omit<ComponentProps<typeof PageHeader>, 'paper'> &
  Omit<ComponentProps<typeof Page>, 'header' | 'color' | 'children' | 'bare'> & {
    stationery: string
    children: ReactNode
  }

/**
 * A page of the letter's own paper, to read or to write on, for a `Sheet` with `full`. What stands on it takes its colours from
 * `usePaper()`.
 */
export function PaperPage({ stationery, title, eyebrow, mark, right, onBack, onClose, children, ...page }: Props) {
  const paper = usePaper(stationery)
  const header = { title, eyebrow, mark, right, onBack, onClose, paper }
  return (
    <Page {...page} color={paper.bg} header={<PageHeader {...header} />}>
      {children}
    </Page>
  )
}

type StampProps = { stamp: string; paper: Paper; large?: boolean; children?: ReactNode }

/** A letter's stamp in its frame. What it is given stands on its lower corner. */
export function Stamp({ stamp, paper, large, children }: StampProps) {
  return (
    <View style={[styles.stamp, large && styles.large, { borderColor: paper.rule, backgroundColor: paper.bg }]}>
      <Text allowFontScaling={false} style={[large ? styles.largePicture : styles.picture, { color: paper.ink }]}>
        {stampEmoji(stamp)}
      </Text>
      {children && <View style={styles.corner}>{children}</View>}
    </View>
  )
}

const styles = StyleSheet.create({
  stamp: {
    width: 44,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: 6,
  },
  large: { width: 60, height: 70 },
  picture: { fontSize: 22, lineHeight: 28 },
  largePicture: { fontSize: 32, lineHeight: 40 },
  corner: { position: 'absolute', right: -8, bottom: -8 },
})
