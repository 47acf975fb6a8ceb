import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { useLoad } from '@/core/data/use-load'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FormFields, useShutsForm } from '@/ui/fields-shut'
import { Card, CardHead, Chip, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, LinkText, OtherVersion, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import { answerSaid } from '../day-source'
import {
  ANSWERS,
  keepPutOff,
  loadPutOff,
  loadRevisitVisions,
  MAX_REVISIT_NOTE,
  type Revisit,
  type RevisitGoal,
  type RevisitWords,
  revisitDraftKey,
  revisitDue,
  saveRevisit,
} from './revisit-store'

/** On the first of a month, whether one's team goals still are what one wants. */
export function StillTrue({ uid }: { uid: string }) {
  // Whoever writes past midnight ends their answer.
  const day = useOpenedDay()
  return uid && revisitDue(day) ? <NewMonth uid={uid} day={day} /> : null
}

function NewMonth({ uid, day }: { uid: string; day: string }) {
  const { data, failed, change, reload } = useLoad(`revisits:${uid}:${day}`, () => loadRevisitVisions(uid, day), [
    'team_visions',
    'team_members',
    'vision_revisits',
  ])
  const putOff = useLoad(`revisits-put-off:${uid}:${day}`, () => loadPutOff(uid, day))
  const away = putOff.data
  if (!away || data?.state !== 'ready') return null

  const goals = data.value.filter(({ id }) => !away.includes(id))
  if (goals.length === 0 && !failed) return null
  const show = (id: string, given: Revisit) =>
    change((now) =>
      now.state === 'ready'
        ? { ...now, value: now.value.map((goal) => (goal.id === id ? { ...goal, ...given } : goal)) }
        : now,
    )
  const put = (id: string) => {
    putOff.change((ids) => [...ids, id])
    void keepPutOff(uid, day, [...away, id])
  }
  return (
    <Card>
      <CardHead title="A new month" />
      <View>
        {goals.length === 0 && <LoadError compact onRetry={reload} />}
        {/* One is answered while the other is being saved. */}
        <StillRows ruled>
          {goals.map((goal) => (
            <RevisitRow
              key={goal.id}
              goal={goal}
              uid={uid}
              day={day}
              onSaved={(given) => show(goal.id, given)}
              onNotNow={() => put(goal.id)}
            />
          ))}
        </StillRows>
      </View>
    </Card>
  )
}

type RowProps = {
  goal: RevisitGoal
  uid: string
  day: string
  onSaved: (given: Revisit) => void
  onNotNow: () => void
}

function RevisitRow({ goal, uid, day, onSaved, onNotNow }: RowProps) {
  const look = useNotebook()
  const stored: RevisitWords = { answer: goal.answer, note: goal.note ?? '' }
  const key = revisitDraftKey(uid, goal.id, day)
  const form = useChanges(key, stored)
  const action = useAction({ form: key })
  const { answer, note } = form.value
  const [changing, setChanging] = useState(false)
  const isWriting = goal.answer === null || changing || Object.keys(form.changes).length > 0
  const isSaving = action.busy !== null
  useShutsForm(isSaving)

  const save = () =>
    action.run('save', () => form.save((_changes, seen) => saveRevisit(goal.id, uid, day, { answer, note }, seen)), {
      after: () => {
        onSaved({ answer, note: note.trim() || null })
        setChanging(false)
      },
    })
  return (
    <View style={styles.goal}>
      <View>
        <Text numberOfLines={2} style={face(look, 'bold', 15.5, { lineHeight: 21 })}>
          {`Still true? ${goal.title}`}
        </Text>
        {goal.why && <Soft text={`Why: ${goal.why}`} />}
      </View>
      {isWriting ? (
        <FormFields>
          <ChipRow>
            {ANSWERS.map((one) => (
              <Chip
                key={one.answer}
                label={one.label}
                selected={one.answer === answer}
                onPress={() => form.change({ answer: one.answer })}
              />
            ))}
          </ChipRow>
          <TextBox
            multiline
            placeholder="A line about it, if you want. Only you see this."
            value={note}
            maxLength={MAX_REVISIT_NOTE}
            onChangeText={(text) => form.change({ note: text })}
          />
          <OtherVersion form={form} action={action} says={{ answer: (given) => answerSaid(given ?? ''), note: true }} />
          <ErrorLine text={action.error} />
          <View style={styles.buttons}>
            <QuietButton label="Save" saving={isSaving} disabled={!answer || isSaving} onPress={save} />
            {goal.answer === null && (
              <LinkText
                tone="quiet"
                label="Not now"
                spoken={`Not now: ${goal.title}`}
                disabled={isSaving}
                onPress={onNotNow}
                style={styles.beside}
              />
            )}
          </View>
        </FormFields>
      ) : (
        <>
          <Soft text={[`Saved: ${answerSaid(goal.answer ?? '')}.`, goal.note].filter(Boolean).join(' ')} />
          <LinkText label="Change" spoken={`Change the answer for ${goal.title}`} onPress={() => setChanging(true)} />
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  goal: { gap: 10 },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  beside: { alignSelf: 'center' },
})
