/*
 * Draws the sheets in which a writer picks a piece's kind, its readers, its mood and its circles.
 * The parent holds which one is open: a sheet shows when `open` names it, and closing or moving on
 * goes through `onOpen`. What is pressed goes to the editor and comes back as `state`, so the
 * marks for kind, readers and mood are never kept here. The circles differ: their ticks live in
 * the sheet itself and reach the editor only when the share button is pressed.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { IconName } from '@/core/icon-name'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { MOOD_EMOJI, MOOD_LABEL, MOODS } from '@/features/moods/mood-rules'
import { showDialog } from '@/platform/dialog'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, SheetTitle, Soft } from '@/ui/screen-kit'
import type { Circle } from '../pieces-store'
import {
  KINDS,
  sharedWithLabel,
  VISIBILITIES,
  type Visibility,
  WRITING_KINDS,
  WRITING_VISIBILITIES,
} from '../writing-rules'
import type { PieceEditor } from './piece-editor'
import type { PieceState } from './piece-state'

/**
 * One value for all the sheets, so that two can't be open at once. Null: none is.
 */
export type OpenSheet = 'kind' | 'visibility' | 'mood' | 'circles' | null

type Props = {
  open: OpenSheet
  onOpen: (sheet: OpenSheet) => void
  /** Closes the sheet of the circles. By the time that a piece is shared, another one may be open. */
  onShared: () => void
  editor: PieceEditor
  state: PieceState
  /**
   * Null means that no answer has come yet, an empty list that there is nothing to pick from.
   * `choose` treats the two differently.
   */
  circles: Circle[] | null
}

export function Sheets({ open, onOpen, onShared, editor, state, circles }: Props) {
  const close = () => onOpen(null)
  // The order of the cases matters here: each line relies on those above it having returned.
  const choose = (to: Visibility) => {
    // Closing comes first, so that a later `onOpen('circles')` has the last word. The other way
    // round, the circles would be shut as soon as they were opened.
    close()
    const published = editor.isPublished()
    // Stands before the comparison with the present visibility, so that pressing "Private" reaches
    // the editor even if the piece already counts as private.
    if (to === 'private') return void editor.makePrivate()
    // A published piece opens the circles even if it is in circles already, as that is how the
    // picks are changed. A list that is still null passes too, since undefined isn't 0, and the
    // parent then tells that it isn't loaded. With an empty list there is nothing to pick, and the
    // choice falls through to the lines below.
    if (to === 'circles' && published && circles?.length !== 0) return onOpen('circles')
    if (to === state.visibility) return
    // The question is only for a published piece that is about to become public. For an
    // unpublished one the choice goes straight to the editor.
    if (to !== 'public' || !published) return void editor.choose(to)
    showDialog({
      title: 'Make this public to everyone on Wendlow?',
      message: 'Right now only your circles can read it.',
      buttons: [
        { text: 'Keep in circles', style: 'cancel' },
        { text: 'Make public', onPress: () => void editor.choose('public') },
      ],
    })
  }
  // Null takes the mood away. It comes from "No mood" and from pressing the chip that is already
  // selected.
  const feel = (mood: string | null) => {
    editor.edit({ mood })
    close()
  }
  return (
    <>
      <Sheet visible={open === 'kind'} onClose={close}>
        <SheetTitle text="What is this?" />
        <Rows>
          {WRITING_KINDS.map((kind) => (
            <ChoiceRow
              key={kind}
              icon={KINDS[kind].icon}
              label={KINDS[kind].label}
              chosen={kind === state.kind}
              onPress={() => {
                if (kind !== state.kind) editor.edit({ kind })
                close()
              }}
            />
          ))}
        </Rows>
      </Sheet>
      <Sheet visible={open === 'visibility'} onClose={close}>
        <SheetTitle text="Who can read this?" />
        <Soft text="Private is the default and stays private until you change it here." />
        <Rows>
          {WRITING_VISIBILITIES.map((key) => (
            <ChoiceRow
              key={key}
              {...VISIBILITIES[key]}
              text={key === 'circles' && circles?.length ? 'Only the circles you pick.' : VISIBILITIES[key].blurb}
              chosen={key === state.visibility && state.reach === 'known'}
              onPress={() => choose(key)}
            />
          ))}
        </Rows>
      </Sheet>
      <Sheet visible={open === 'mood'} onClose={close}>
        <SheetTitle text="How does it feel?" />
        <Soft text="A small mark beside the date, so you can find pieces by how they felt." />
        <ChipRow style={styles.rows}>
          {MOODS.map((mood) => (
            <Chip
              key={mood}
              label={`${MOOD_EMOJI[mood]} ${MOOD_LABEL[mood]}`}
              selected={mood === state.mood}
              onPress={() => feel(mood === state.mood ? null : mood)}
            />
          ))}
        </ChipRow>
        {state.mood && <QuietButton label="No mood" onPress={() => feel(null)} style={styles.rows} />}
      </Sheet>
      <Sheet bare visible={open === 'circles'} onClose={close}>
        <Circles editor={editor} state={state} circles={circles ?? []} onDone={onShared} />
      </Sheet>
    </>
  )
}

type CirclesProps = Pick<Props, 'editor' | 'state'> & { circles: Circle[]; onDone: () => void }

function Circles({ editor, state, circles, onDone }: CirclesProps) {
  // What was picked goes before what the piece is shared with. Only null or undefined falls back:
  // an empty list of picks counts as an answer.
  const told = state.picked ?? state.sharedWith
  // Drops circles that aren't in the list. They would have no row to untick, yet would be sent
  // along with the picks. With a and b told, and a and c in the list, only a stays.
  const known = told.filter((id) => circles.some((circle) => circle.id === id))
  // Worked out once, when this mounts; later changes of the props don't move the ticks. The test
  // is on `told`, not on `known`: if the only circle told is no longer in the list, nothing is
  // ticked, rather than everything. All are ticked only where no circle is told and the reach
  // isn't unsure.
  const [picks, setPicks] = useState(() =>
    // Where it can't be told who reads it, none are ticked: a press would let in circles that were never picked.
    told.length > 0 || state.reach === 'unsure' ? known : circles.map(({ id }) => id),
  )
  const names = circles.filter(({ id }) => picks.includes(id)).map(({ name }) => name)
  const share = async () => {
    // A function rather than a text, because the number of notes isn't known here when the button
    // is pressed.
    const tell = (notes: number) =>
      `${sharedWithLabel(names)}.${notes > 0 ? ' A short note went to the circle chat.' : ''}`
    // Without a yes the sheet stays open with its ticks, and `state.error` has its place in it.
    if (await editor.share(picks, tell)) onDone()
  }
  const count = picks.length
  return (
    <SheetBody
      error={state.error}
      foot={
        <PrintedButton
          label={count === 0 ? 'Pick a circle' : `Share with ${count === 1 ? '1 circle' : `${count} circles`}`}
          disabled={count === 0}
          loading={state.busy !== null}
          onPress={share}
        />
      }
    >
      <SheetTitle text="Share with which circles?" />
      <Soft text="Only people in the circles you pick can read it. Each newly picked circle gets a short note in its chat." />
      <Rows>
        {circles.map(({ id, name }) => (
          <ChoiceRow
            key={id}
            icon="people-outline"
            label={name}
            many
            chosen={picks.includes(id)}
            onPress={() => setPicks(picks.includes(id) ? picks.filter((pick) => pick !== id) : [...picks, id])}
          />
        ))}
      </Rows>
    </SheetBody>
  )
}

const Rows = ({ children }: { children: ReactNode }) => <View style={styles.rows}>{children}</View>

type RowProps = { icon: IconName; label: string; text?: string; chosen: boolean; many?: boolean; onPress: () => void }

function ChoiceRow({ icon, label, text, chosen, many = false, onPress }: RowProps) {
  const look = useNotebook()
  // A row of many shows a mark in both states, a filled tick or an empty ring, so that it reads as
  // something to tick. A row of one shows a tick or nothing.
  const mark = many ? (chosen ? 'checkmark-circle' : 'ellipse-outline') : chosen ? 'checkmark' : null
  return (
    <Pressable
      role={many ? 'checkbox' : 'radio'}
      aria-checked={chosen}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.row, chosen && { backgroundColor: look.raised }]}
    >
      <Icon name={icon} size={19} color={look.inkSoft} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, chosen ? 'bold' : 'medium', 15.5, { lineHeight: 21 })}>
          {label}
        </Text>
        {text && <Soft size={13} text={text} />}
      </View>
      {mark && <Icon name={mark} size={20} color={chosen ? look.amberText : look.inkFaint} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  rows: { marginTop: 14 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingVertical: 8,
    paddingHorizontal: 10,
    borderRadius: 12,
  },
  words: { flex: 1 },
})
