import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReportLink } from '@/features/safety/report-link'
import { useHidden } from '@/features/safety/use-hidden'
import { useFontScale } from '@/platform/text-size'
import { tap } from '@/ui/haptics'
import { KeptWords } from '@/ui/kept-words'
import { Card, PrintedButton, QuietButton, Rule, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, LinkText, OtherVersion, SectionLabel, Soft, TextBox } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { LastWeekNotes } from './last-week-notes'
import { Milestones } from './milestones'
import { loadMilestones, MAX_NOTE, reachMilestones } from './notes-store'
import { useWeekNote } from './use-week-note'

type Props = {
  visionId: string
  uid: string
  nameOf: (id: string) => string
  completed: boolean
  /** How far the goal is; null while nobody knows. */
  overall: number | null
  /** They lead the goal, and what they see of it holds for all. */
  tellsAll: boolean
}

/** For members: what each wrote about this week, and the goal's milestones. */
export function WeekNotes({ visionId, uid, nameOf, completed, overall, tellsAll }: Props) {
  const look = useNotebook()
  const note = useWeekNote(visionId, uid, completed)
  const hidden = useHidden(uid)
  const milestones = useLoad(
    uid && `team-milestones:${uid}:${visionId}`,
    () => loadMilestones(visionId),
    ['team_tasks', 'team_visions'],
    `team-milestones:${visionId}`,
  )
  const { load, notes, mine, isWriting } = note
  const marks = milestones.data?.state === 'ready' ? milestones.data.value : null
  const reached =
    tellsAll && marks?.some(({ hitAt, targetPct }) => !hitAt && targetPct <= (overall ?? 0)) ? overall : null
  useEffect(() => {
    if (reached !== null) void reachMilestones(visionId, reached)
  }, [visionId, reached])
  if (!notes && !marks) {
    if (!load.failed || !milestones.failed) return null
    const retry = () => Promise.all([load.reload(), milestones.reload()])
    return (
      <>
        <SectionLabel text="This week" />
        <Card>
          <LoadError compact title="Couldn't load this week" onRetry={retry} />
        </Card>
      </>
    )
  }
  const others = hidden
    .shown('team_note', notes ?? [])
    .filter(({ userId }) => userId !== uid)
    .map(({ id, userId, content }) => ({ id, content, name: nameOf(userId) }))
    .sort((a, b) => a.name.localeCompare(b.name))
  const text = face(look, 'regular', 15, { lineHeight: 22 })
  return (
    <>
      <SectionLabel text={note.isThisWeek ? 'This week' : `Week of ${dateWords(note.monday, 'date')}`} />
      <Card style={styles.card}>
        {mine && !isWriting && (
          <View style={styles.note}>
            <View style={styles.head}>
              <Text style={kicker(look)}>Your note</Text>
              {!completed && <LinkText label="Change" spoken="Change your note" onPress={note.change} />}
            </View>
            <Text selectable style={text}>
              {mine.content}
            </Text>
            {mine.onlyMe && <Soft size={13} text="Only you can see this note." />}
          </View>
        )}
        {isWriting && <NoteForm note={note} />}
        <ErrorLine text={isWriting ? note.action.error : null} />
        {load.failed && !load.savedAt && <LoadError compact onRetry={load.reload} />}
        {others.length > 0 && (mine || isWriting) && <Rule />}
        {others.map(({ id, name, content }) => (
          <View key={id} style={styles.note}>
            <Text style={face(look, 'bold', 14.5, { lineHeight: 20 })}>{name}</Text>
            <Text selectable style={text}>
              {content}
            </Text>
            <ReportLink type="team_note" id={id} name={name} onReported={() => void hidden.reload()} />
          </View>
        ))}
        {notes && others.length === 0 && !mine && !isWriting && <Soft text="No notes this week." />}
      </Card>
      {completed && <KeptWords title="Your note" draft={note.key} field="content" />}
      <LastWeekNotes visionId={visionId} uid={uid} nameOf={nameOf} />
      {marks && marks.length > 0 && <Milestones milestones={marks} overall={overall} />}
    </>
  )
}

const ONLY_ME = 'Only me: keep this note to myself'

function NoteForm({ note }: { note: ReturnType<typeof useWeekNote> }) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const { form, action } = note
  const { content, onlyMe } = form.value
  const isSaving = action.busy !== null
  const toggle = () => {
    tap()
    form.change({ onlyMe: !onlyMe })
  }
  return (
    <View style={styles.form}>
      <Text style={face(look, 'semibold', 15.5, { lineHeight: 21 })}>What moved this week, and what is next?</Text>
      <TextBox
        multiline
        placeholder="A few lines for the people in this team goal"
        value={content}
        maxLength={MAX_NOTE}
        onChangeText={(text) => form.change({ content: text })}
        style={{ minHeight: 92 * fontScale }}
      />
      <View style={styles.only}>
        <TickBox label={ONLY_ME} state={onlyMe ? 'done' : 'todo'} onPress={toggle} />
        <Pressable aria-hidden tabIndex={-1} onPress={toggle} style={styles.label}>
          <Soft text={ONLY_ME} />
        </Pressable>
      </View>
      <OtherVersion form={form} action={action} says={{ content: true }} />
      <View style={styles.buttons}>
        {note.mine && <QuietButton label="Cancel" disabled={isSaving} onPress={note.cancel} />}
        <PrintedButton
          label={note.mine ? 'Save change' : note.isThisWeek ? "Post this week's note" : "Post that week's note"}
          loading={isSaving}
          disabled={content.trim() === ''}
          onPress={() => void note.save()}
          style={!note.mine && styles.alone}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  note: { gap: 4 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  form: { gap: 12 },
  only: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  label: { flex: 1, minHeight: 30, justifyContent: 'center' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  // As wide as the field above it.
  alone: { flexGrow: 1 },
})
