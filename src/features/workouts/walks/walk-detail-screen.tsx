import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { PrivacyLine } from '@/features/health/frame/privacy-line'
import { clock, walkTitle } from '@/features/health/health-rules'
import { showDialog } from '@/platform/dialog'
import { Card, CardHead, PageHeader, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, OtherVersion, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { Km } from './km'
import { RouteMap } from './route-map'
import { useWidth } from './use-width'
import { figuresOf } from './walk-words'
import { deleteWalk, LONGEST_NOTE, loadWalk, saveWalkNote, type WalkDetail } from './walks-store'

/** One walk: where it went, its figures, and a note to remember it by. */
export default function WalkDetailScreen() {
  const uid = useUserId()
  const today = useToday()
  const { id = '' } = useParams<{ id: string }>()
  const load = useLoad(`walk:${uid}:${id}`, () => loadWalk(uid, id), ['activity_sessions'], {
    name: `walk:${id}`,
    keeps: ({ walk: found }) => found !== null,
  })
  const walk = load.data?.walk
  return (
    <Page
      header={<PageHeader title={walk ? walkTitle(walk, today) : 'Walk'} onBack={() => goBack('/walks')} />}
      load={load}
    >
      {walk ? (
        <>
          <Way walk={walk} />
          <Figures walk={walk} />
          <Note uid={uid} walk={walk} />
          <Delete uid={uid} id={walk.id} />
        </>
      ) : (
        <Card>
          <Soft text="This walk is not here any more." />
        </Card>
      )}
    </Page>
  )
}

function Way({ walk: { route } }: { walk: WalkDetail }) {
  const { width, onLayout } = useWidth()
  if (route.length < 2) {
    return (
      <Card>
        <Soft text="No route was recorded for this walk." />
      </Card>
    )
  }
  return (
    <View onLayout={onLayout} style={styles.way}>
      <RouteMap fixes={route} width={width} height={300} />
      <PrivacyLine text="Only you can see this route." />
    </View>
  )
}

function Figures({ walk }: { walk: WalkDetail }) {
  const { started_at, ended_at, steps, source } = walk
  const { metres, time, pace } = figuresOf(walk)
  const times = started_at && (ended_at ? `${clock(started_at)} to ${clock(ended_at)}` : clock(started_at))
  return (
    <Card>
      <Km metres={metres} />
      {!!times && <Soft size={13} text={source === 'walk' ? `${times} · measured by GPS` : times} />}
      <View style={styles.figures}>
        <Figure label="Time" value={time} />
        <Figure label="Pace" value={pace} />
        <Figure label="Steps" value={steps ? grouped(steps) : null} />
      </View>
    </Card>
  )
}

function Figure({ label, value }: { label: string; value: string | null }) {
  const look = useNotebook()
  return (
    <View style={styles.figure}>
      <Text style={kicker(look)}>{label}</Text>
      <Text style={face(look, 'semibold', 16, { lineHeight: 21, fontVariant: ['tabular-nums'] })}>
        {value ?? 'None'}
      </Text>
    </View>
  )
}

type NoteProps = { uid: string; walk: WalkDetail }

function Note({ uid, walk: { id, note } }: NoteProps) {
  const look = useNotebook()
  const key = `wendlow:walk:note:draft:${uid}:${id}`
  const action = useAction({ form: key })
  const [saved, setSaved] = useState(false)
  const form = useChanges(key, { note: note ?? '' })

  const write = (typed: string) => {
    form.change({ note: typed })
    action.say(null)
    setSaved(false)
  }
  const save = () =>
    action.run('note', () => form.save((_changes, seen) => saveWalkNote(uid, id, form.value, seen)), {
      failed: 'Not saved. Your note is still here, try again.',
      after: () => setSaved(true),
    })
  return (
    <Card>
      <CardHead title="Note" />
      <TextBox
        multiline
        maxLength={LONGEST_NOTE}
        editable={action.busy === null}
        aria-label="Note"
        placeholder="Where you went, who you walked with, how it felt"
        value={form.value.note}
        onChangeText={write}
        style={styles.note}
      />
      <OtherVersion form={form} action={action} says={{ note: true }} style={styles.other} />
      <PrintedButton
        small
        wide
        label="Save note"
        loading={action.busy !== null}
        disabled={form.value.note.trim() === (note ?? '')}
        onPress={save}
        style={styles.save}
      />
      {(action.error || saved) && (
        <Text
          aria-live="polite"
          style={face(look, 'medium', 13, { ...styles.said, color: action.error ? look.danger : look.green })}
        >
          {action.error ?? 'Saved'}
        </Text>
      )}
    </Card>
  )
}

function Delete({ uid, id }: { uid: string; id: string }) {
  const action = useAction()
  const remove = async () => {
    const gone = await action.run('delete', () => deleteWalk(uid, id), { leave: () => goBack('/walks') })
    if (gone) return
    showDialog({ title: 'Not deleted', message: 'The walk is still here. Check your connection and try again.' })
  }
  const ask = () =>
    showDialog({
      title: 'Delete this walk?',
      message: 'Its route, distance and time are removed for good.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Delete', style: 'destructive', onPress: () => void remove() },
      ],
    })
  return (
    <QuietButton
      tone="danger"
      icon="trash-outline"
      label="Delete this walk"
      loading={action.busy !== null}
      onPress={ask}
      style={styles.delete}
    />
  )
}

const styles = StyleSheet.create({
  way: { gap: 10 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 18, rowGap: 10, marginTop: 14 },
  figure: { flexGrow: 1, gap: 3 },
  note: { minHeight: 96 },
  other: { marginTop: 10 },
  save: { marginTop: 10 },
  said: { lineHeight: 18, marginTop: 8 },
  delete: { alignSelf: 'flex-start' },
})
