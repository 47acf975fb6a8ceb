import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type Answer, mapAnswer, withValue } from '@/core/data/answer'
import { pressOnce } from '@/core/data/presses'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { dateWords, lastDone } from '@/core/date-words'
import { dayOfWords } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead, PrintedButton, QuietButton, Rule } from '@/ui/notebook-kit'
import { type Action, ErrorLine, OtherDay, Soft, TextBox, UndoLine, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { noteKey } from '../draft-keys'
import type { FriendPage } from '../friend-rules'
import { addNote, deleteNote, type FriendNote, listNotes, NOTES_PAGE, type NoteKind } from '../friends-store'
import { useNotice } from './use-notice'

const LOGS = [
  { kind: 'talked', label: 'We talked', heading: 'Talked' },
  { kind: 'met', label: 'We met up', heading: 'Met up' },
  { kind: 'thanks', label: 'Grateful for them', heading: 'Grateful' },
] as const

const logOf = ({ kind }: FriendNote) => LOGS.find((one) => one.kind === kind)
/** Written down in a tap. */
const isQuick = (note?: FriendNote) => !!note && !note.body && !!logOf(note)

/** The day on which the words were begun is kept with them; null while there are none. */
const NOTHING: { text: string; day: string | null } = { text: '', day: null }

type Said = { text: string; undo: FriendNote | null }

/** What one did with somebody and notices about them, written down in a tap or in words. */
export function FriendNotes({ uid, page }: { uid: string; page: FriendPage }) {
  const today = useToday()
  /** So many were shown: whoever comes back finds them all again. */
  const [most, setMost] = useState(NOTES_PAGE)
  const load = useLoad(
    `friend-notes:${uid}:${page.id}`,
    () => listNotes(page.id, undefined, most),
    ['friend_notes'],
    `friend-notes-${page.id}`,
  )
  const notes = load.data?.state === 'ready' ? load.data.value : null
  const action = useAction({ form: `friend notes ${uid} ${page.id}` })
  const key = noteKey(uid, page.id)
  const keeping = useAction({ form: key })
  const draft = useDraft(key, NOTHING, 'friend_notes.client_id', () => keeping.say(null))
  const day = dayOfWords(draft.value.day, today)
  // An undo that fails is offered again.
  const [said, setSaid] = useNotice<Said>(action.busy === 'undo')
  /** The very first note, once it was reached. New ones may push it off the list again, and then there are older ones. */
  const [first, setFirst] = useState<string | null>(null)
  const put = (change: (list: FriendNote[]) => FriendNote[]) => load.change((now) => withValue(now, change))
  const putFirst = (note: FriendNote) => put((list) => [note, ...list.filter(({ id }) => id !== note.id)])

  const add = (
    { run }: Action,
    press: string,
    send: () => Promise<Answer<FriendNote>>,
    say: (note: FriendNote) => Said,
    failed: string,
  ) => {
    setSaid(null)
    let made: FriendNote | null = null
    const write = async () =>
      mapAnswer(await send(), (note) => {
        made = note
        return note
      })
    return run(press, write, {
      // The server looks for the page that a note belongs to.
      failed: { '23503': 'This page is no longer in your book.', otherwise: failed },
      after: () => {
        if (!made) return
        putFirst(made)
        setSaid(say(made))
      },
    })
  }
  const log = (kind: NoteKind) => {
    const write = (id: string) => addNote(uid, page.id, kind, null, id)
    void add(
      action,
      kind,
      () => pressOnce(`${kind} ${uid} ${page.id}`, 'friend_notes.client_id', write, () => log(kind)),
      (note) => ({ text: `Noted on ${page.name}'s page and in today's Day.`, undo: note }),
      "That didn't save. Try again.",
    )
  }
  const keep = () =>
    void add(
      keeping,
      'note',
      () => draft.save(({ text }, id) => addNote(uid, page.id, 'note', text, id, day)),
      () => ({ text: `Kept on ${page.name}'s page and in ${lastDone(day, today)}'s Day.`, undo: null }),
      "Couldn't save. Your words are still here. Try again.",
    )
  const undo = ({ id }: FriendNote) =>
    void action.run('undo', () => deleteNote(id), {
      failed: "That didn't undo. Try again.",
      feel: 'tap',
      after: () => {
        setSaid(null)
        put((list) => list.filter((note) => note.id !== id))
      },
    })
  const older = () =>
    void action.run(
      'older',
      async () =>
        mapAnswer(await listNotes(page.id, notes?.at(-1)?.created_at), (more) => {
          if (more.length < NOTES_PAGE) setFirst((more.at(-1) ?? notes?.at(-1))?.id ?? null)
          setMost((notes?.length ?? 0) + more.length)
          put((list) => [...list, ...more.filter((note) => !list.some(({ id }) => id === note.id))])
          return more
        }),
      { failed: "Couldn't load the notes. Try again.", feel: 'none' },
    )

  const isQuiet = page.in_memory || page.put_away_at !== null
  return (
    <>
      {!isQuiet && (
        <View style={styles.logs}>
          {LOGS.map(({ kind, label }) => (
            <QuietButton
              key={kind}
              once
              label={label}
              saving={action.busy === kind}
              disabled={action.busy !== null}
              onPress={() => log(kind)}
              style={styles.log}
            />
          ))}
        </View>
      )}
      {said && (
        <View style={styles.said}>
          <UndoLine
            text={said.text}
            onUndo={said.undo && (() => said.undo && undo(said.undo))}
            disabled={action.busy !== null}
          />
        </View>
      )}
      <ErrorLine text={keeping.error ?? action.error} />
      <Card>
        <TextBox
          aria-label={`A note about ${page.name}`}
          placeholder={`What do you notice about ${page.name} lately?`}
          multiline
          maxLength={5000}
          value={draft.value.text}
          onChangeText={(text) => draft.change({ text, day: text ? day : null })}
        />
        <OtherDay day={day} onToday={() => draft.change({ day: today })} style={styles.below} />
        <PrintedButton
          small
          wide
          label="Keep this note"
          style={styles.below}
          loading={keeping.busy !== null}
          disabled={!draft.ready || draft.value.text.trim() === ''}
          onPress={keep}
        />
      </Card>
      <Card>
        <CardHead title="Notes" />
        {load.failed && !load.savedAt && <LoadError compact title="Couldn't load the notes" onRetry={load.reload} />}
        {notes?.length === 0 && <Soft text="Nothing written yet. Notes and logs land here, newest first." />}
        {notes?.map((note, at) => (
          <View key={note.id} style={at === 0 && isQuick(note) && styles.first}>
            {at > 0 && !(isQuick(note) && isQuick(notes[at - 1])) && <Rule />}
            <NoteLine note={note} />
          </View>
        ))}
        {!!notes && notes.length >= NOTES_PAGE && notes.at(-1)?.id !== first && (
          <QuietButton label="Show older" loading={action.busy === 'older'} onPress={older} style={styles.older} />
        )}
      </Card>
    </>
  )
}

/** Set like a line of a day: what it was, and when. */
function NoteLine({ note }: { note: FriendNote }) {
  const look = useNotebook()
  const log = logOf(note)
  const date = (
    <Text style={face(look, 'regular', 13, { lineHeight: 20, color: look.inkSoft })}>
      {dateWords(note.local_date, 'fullDate')}
    </Text>
  )
  return (
    <>
      {log && (
        <View accessible style={styles.line}>
          <Text style={face(look, 'medium', 15, { flexShrink: 1, lineHeight: 20 })}>{log.heading}</Text>
          {date}
        </View>
      )}
      {!!note.body && <Text style={face(look, 'regular', 15, { lineHeight: 22 })}>{note.body}</Text>}
      {!log && date}
    </>
  )
}

const styles = StyleSheet.create({
  logs: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginBottom: 14 },
  log: { flexGrow: 1, paddingHorizontal: 12 },
  said: { marginBottom: 14 },
  below: { marginTop: 10 },
  older: { marginTop: 10, alignSelf: 'flex-start' },
  first: { marginTop: -3 },
  line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 12, paddingVertical: 3 },
})
