/*
 * Turns the sorted mailbox into a flat list of rows for the chosen tab, then draws each row by its
 * kind. The first half is pure and decides what is listed and in which order; the second connects
 * each card to the reader, the writing desk or the deletion of a draft. A new kind of row needs a
 * branch in the view as well as a place in the list.
 */
import { StyleSheet, View } from 'react-native'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { deleteDraft, type LetterDraft } from '../letter-drafts'
import type { ComingLetter, Letter, Mailbox } from '../letters-store'
import type { Reader } from '../reader/use-reader'
import type { Write } from '../reader/write'
import { ComingCard, DraftCard, LetterCard, SealedLetter } from './cards'
import { type Filter, filtered, type sorted, type Tab } from './mailbox-rules'

/**
 * The kind tells which other field is there, and the screen also gives it to the list as the item
 * type. The id sits outside the union so that every row has one.
 */
export type MailRow = { id: string } & (
  | { kind: 'letter'; letter: Letter }
  | { kind: 'sealed'; letter: Letter }
  | { kind: 'coming'; coming: ComingLetter }
  | { kind: 'draft'; draft: LetterDraft }
  | { kind: 'label'; text: string }
  | { kind: 'line'; text: string }
)

type Piles = ReturnType<typeof sorted>
const lettersAs = (kind: 'letter' | 'sealed', letters: readonly Letter[]): MailRow[] =>
  letters.map((letter) => ({ id: letter.id, kind, letter }))

/** What a tab of the mailbox lists. */
export function rowsOf(
  tab: Tab,
  {
    piles,
    mailbox,
    drafts,
    filter,
    uid,
  }: { piles: Piles; mailbox: Mailbox; drafts: LetterDraft[]; filter: Filter; uid: string },
): MailRow[] {
  // Travelling letters are the person's own, so they show as readable cards and not as sealed
  // envelopes. The filter touches the read tab alone.
  if (tab === 'transit') return lettersAs('letter', piles.transit)
  if (tab === 'read') return lettersAs('letter', filtered(piles.read, uid, filter))
  if (tab === 'drafts') return drafts.map((draft) => ({ id: draft.id, kind: 'draft', draft }))
  const rows = lettersAs('sealed', piles.inbox)
  // With nothing coming, an empty inbox returns no rows at all, and the list can then show its
  // empty state. This has to precede the line below, which would otherwise fill the list.
  if (mailbox.coming.length === 0) return rows
  if (rows.length === 0) {
    // The array was freshly mapped above, so adding to it leaves the pile itself unchanged.
    rows.push({ id: 'nothing yet', kind: 'line', text: 'Nothing has landed yet, but post is coming.' })
  }
  return [
    ...rows,
    { id: 'coming', kind: 'label', text: 'On its way to you' },
    ...mailbox.coming.map((coming): MailRow => ({ id: coming.id, kind: 'coming', coming })),
  ]
}

type Props = { row: MailRow; uid: string; now: Date; reader: Reader; write: Write }

export function MailRowView({ row, uid, now, reader, write }: Props) {
  if (row.kind === 'label') {
    return (
      <View style={styles.label}>
        <SectionLabel text={row.text} />
      </View>
    )
  }
  if (row.kind === 'line') return <Soft text={row.text} />
  if (row.kind === 'coming') {
    const { coming } = row
    return <ComingCard letter={coming} now={now} onPress={() => reader.openPerson(coming.senderId)} />
  }
  if (row.kind === 'draft') {
    const { draft } = row
    const throwAway = async () => {
      // A falsy answer means the draft was not removed, and the person is told so; success passes
      // without a message.
      if (await deleteDraft(uid, draft.id)) return
      warn()
      toast.show({ text: 'Could not remove that draft.' })
    }
    return <DraftCard draft={draft} now={now} onPress={() => write(draft)} onThrowAway={() => void throwAway()} />
  }
  // The branches above have returned for the other four kinds, so just the two that carry a letter
  // are left.
  const { letter, kind } = row
  const Shown = kind === 'sealed' ? SealedLetter : LetterCard
  return <Shown letter={letter} uid={uid} now={now} onPress={() => reader.open(letter)} />
}

/**
 * Takes back most of the 12 points the screen puts between rows, leaving 2 between the label and
 * the first card under it.
 */
const styles = StyleSheet.create({ label: { marginBottom: -10 } })
