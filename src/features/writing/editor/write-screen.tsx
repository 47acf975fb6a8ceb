/*
 * Puts together the screen on which a piece is written or read. WriteScreen picks the piece from
 * the route, and AfterLast holds a new one back while the last is still busy. Write then gets the
 * editor and its state, loads the circles, and draws either the fields with their cards and sheets
 * or, for somebody else's piece, the plain reading view. Changes go through the editor, and the
 * screen follows the state that comes back; only the open sheet and the view of just the words are
 * kept here.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useOne } from '@/core/data/long-words/use-one'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { onAppState } from '@/platform/app-state'
import { showDialog } from '@/platform/dialog'
import { BackButton, Chip, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { go, goBack, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { loadMyCircles } from '../pieces-store'
import { isWritingKind, KINDS } from '../writing-rules'
import { Footer } from './footer'
import { LetterCards } from './letter-cards'
import { leftBefore, pieceOf, showPiece } from './open-pieces'
import type { PieceEditor } from './piece-editor'
import type { PieceState } from './piece-state'
import { Reading } from './reading'
import { type OpenSheet, Sheets } from './sheets'
import { Deleted, OtherVersion } from './versions'
import { WritingFields } from './writing-fields'

const leave = () => goBack('/writing')

/**
 * Shown in the place of an error, and only when there is no real error to show.
 */
const UNKEPT = "This phone can't keep your writing right now. Save it before you leave."

/** Writes something new, or opens a piece: one's own to write on, somebody else's to read. */
export default function WriteScreen() {
  const { id, kind, kept } = useParams<{ id?: string; kind?: string; kept?: string }>()
  const uid = useUserId()
  if (!uid) return null
  // The key makes another piece or another person a new Write, so that no open sheet or other
  // local state is carried from one to the next.
  const write = <Write key={`${uid} ${id ?? ''}`} uid={uid} id={id ?? null} kind={kind} />
  // What waits on the phone is opened as it is.
  return id || kept ? write : <AfterLast uid={uid}>{write}</AfterLast>
}

/** Somebody who begins a new piece doesn't get the last one, which is still being saved. */
function AfterLast({ uid, children }: { uid: string; children: ReactNode }) {
  const look = useNotebook()
  // Looked up once, on mounting. Without such a piece the children are shown at once.
  const [last, setLast] = useState(() => leftBefore(uid))
  useEffect(() => {
    // Compares with false on purpose: without a last piece the call gives undefined, and nothing
    // is set.
    const see = () => last?.isBusy() === false && setLast(undefined)
    // The piece may have finished between the first drawing and this effect. Without this look, no
    // further notice might come and the spinner would stay.
    see()
    return last?.subscribe(see)
  }, [last])
  // The children are an element that was made but not yet mounted. Write therefore asks for its
  // piece only after the wait is over.
  if (!last) return children
  return (
    <Page header={<PageHeader title="Writing" onBack={leave} />}>
      <ActivityIndicator aria-label="Saving your last piece" color={look.amber} />
    </Page>
  )
}

function Write({ uid, id, kind }: { uid: string; id: string | null; kind?: string }) {
  const look = useNotebook()
  // The kind comes from the route and may be absent or unknown. Either way it becomes a poem.
  const of = () => pieceOf(uid, id, isWritingKind(kind) ? kind : 'poem')
  const [editor, state] = useOne<PieceState, PieceEditor>(of, showPiece)
  useEffect(() => onAppState((now) => now === 'active' && void editor.comeBack()), [editor])
  const circles = useLoad(`my circles:${uid}`, () => loadMyCircles(uid), ['circle_members', 'circles'])
  // Null until the load has data, and an empty list if its answer isn't "ready". `openSheet` takes
  // only null for "not loaded yet".
  const mine = circles.data ? (circles.data.state === 'ready' ? circles.data.value : []) : null
  const [sheet, setSheet] = useState<OpenSheet>(null)
  // The way to every sheet, also for the header, the footer and the sheets themselves, so that the
  // circles can't be opened before their list is there.
  const openSheet = (next: OpenSheet) => {
    if (next !== 'circles') return setSheet(next)
    editor.say(mine ? null : 'Your circles are not loaded yet. Try again in a moment.')
    if (!mine) void circles.reload()
    // Null while there is no list, which shuts whatever sheet was open. An empty list is truthy,
    // so it opens the sheet.
    setSheet(mine && next)
  }
  const [focus, setFocus] = useState(false)
  const { top, bottom } = useSafeAreaInsets()

  // The early returns stand below all the hooks, as React needs the same hooks in the same order
  // each time. A new hook belongs above this line.
  if (state.status === 'loading') {
    return (
      <View style={[styles.middle, { backgroundColor: look.page }]}>
        <ActivityIndicator color={look.amber} />
      </View>
    )
  }
  if (state.status !== 'ready') {
    return (
      <Page header={<PageHeader title="Writing" onBack={leave} />}>
        {state.status === 'failed' ? (
          <LoadError title="Couldn't open this piece" onRetry={editor.load} />
        ) : (
          <EmptyState
            icon="document-text-outline"
            title="This piece is not here any more"
            subtitle="It may have been deleted, or it is no longer shared with you."
          />
        )}
      </Page>
    )
  }

  const { piece } = state
  // A piece that is null has not been stored yet and counts as one's own. This one value takes
  // away the footer, the sheets, saving and deleting for somebody else's piece.
  const isOthers = piece !== null && piece.user_id !== uid
  return (
    <View style={styles.whole}>
      <Page
        header={
          !focus && <Header editor={editor} state={state} isOthers={isOthers} onSheet={openSheet} onFocus={setFocus} />
        }
        keyboardShouldPersistTaps="handled"
        foot={!focus && !isOthers && <Footer editor={editor} state={state} circles={mine} onSheet={openSheet} />}
        error={focus || isOthers ? null : (state.error ?? (state.unkept ? UNKEPT : null))}
        style={focus && { paddingTop: top + 16 }}
      >
        {isOthers ? (
          <Reading piece={piece} focus={focus} />
        ) : (
          <>
            <View aria-live="polite">
              {!focus && state.notice && <Soft size={13} text={state.notice} style={styles.notice} />}
              {state.other && <OtherVersion editor={editor} body={state.other.body} />}
              {state.deleted && <Deleted editor={editor} busy={state.busy !== null} onGone={leave} />}
            </View>
            <WritingFields editor={editor} state={state} />
            {!focus && <LetterCards uid={uid} editor={editor} state={state} go={go} />}
          </>
        )}
      </Page>
      {focus && (
        <View style={[styles.expand, { bottom: bottom + 16 }]}>
          <HeaderAction icon="expand-outline" label="Show everything" onPress={() => setFocus(false)} />
        </View>
      )}
      {!isOthers && (
        <Sheets
          open={sheet}
          onOpen={openSheet}
          onShared={() => setSheet((now) => (now === 'circles' ? null : now))}
          editor={editor}
          state={state}
          circles={mine}
        />
      )}
    </View>
  )
}

type HeaderProps = {
  editor: PieceEditor
  state: PieceState
  isOthers: boolean
  onSheet: (sheet: OpenSheet) => void
  onFocus: (on: boolean) => void
}

function Header({ editor, state, isOthers, onSheet, onFocus }: HeaderProps) {
  const look = useNotebook()
  const { top } = useSafeAreaInsets()
  const { label, icon } = KINDS[state.kind]
  // Both are needed: a piece that was saved and then typed in is dirty again, and gets the "Save"
  // link back.
  const saved = state.saved && !state.dirty
  const action = useAction({ form: `piece ${editor.uid} ${editor.place()}` })
  // Leaving doesn't wait for the save, so it may still be running when the next piece is begun.
  // That is the case AfterLast waits for.
  const back = async () => {
    // A slow line holds nobody back: the piece goes on saving by itself.
    if (state.dirty) void editor.save({ silent: true })
    leave()
  }
  // Answers true once the piece is removed, else the error's text, or false if there is none. The
  // state is asked for afresh, because the `state` of this drawing is from before the attempt.
  const send = async () => (await editor.remove()) || (editor.state().error ?? false)
  const remove = () =>
    showDialog({
      title: 'Delete this piece?',
      message: 'It will be gone for good, including from any circle it was shared with.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        {
          text: 'Delete',
          style: 'destructive',
          onPress: () => void action.run('delete', send, { feel: 'none', leave }),
        },
      ],
    })
  return (
    <View style={[styles.header, { paddingTop: top + 12 }]}>
      <BackButton onPress={back} />
      <Chip
        oneLine
        icon={icon}
        label={label}
        onPress={isOthers ? undefined : () => onSheet('kind')}
        style={styles.kind}
      />
      <View style={styles.gap} />
      {!isOthers && state.piece && (
        <HeaderAction icon="trash-outline" label="Delete" disabled={state.busy === 'delete'} onPress={remove} />
      )}
      <HeaderAction icon="contract-outline" label="Only the words" onPress={() => onFocus(true)} />
      {!isOthers && (
        <View style={styles.save}>
          {state.busy === 'save' || state.busy === 'delete' ? (
            <ActivityIndicator
              aria-label={state.busy === 'save' ? 'Saving' : 'Deleting'}
              size="small"
              color={look.inkSoft}
            />
          ) : saved ? (
            <Text style={face(look, 'semibold', 14, { color: look.green })}>Saved</Text>
          ) : (
            <LinkText label="Save" onPress={() => void editor.save()} />
          )}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  whole: { flex: 1 },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 18, paddingBottom: 10 },
  kind: { flexShrink: 1 },
  gap: { flex: 1 },
  save: { minWidth: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  notice: { marginBottom: 10 },
  expand: { position: 'absolute', right: 16 },
})
