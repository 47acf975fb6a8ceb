import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding, rise } from '@/ui/motion-kit'
import { Card, CardHead, Chip, QuietButton, Rule } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Field, LinkText, Soft, UndoLine } from '@/ui/screen-kit'
import type { SkinCheckin } from '../records'
import { feelFace, feelLabel, SKIN_FACTORS, SKIN_TAGS } from '../skin-words'
import { Faces, WeekFaces } from './faces'
import { type SkinCheckinForm, type SkinWeek, useCheckin } from './use-checkin'

const MOST_NOTE = 500

type Props = { uid: string; today: string; week: SkinWeek; asked: boolean }

/** How the skin feels today, and did in the last days. */
export function SkinCheckinCard({ uid, today, week, asked }: Props) {
  const form = useCheckin(uid, today, week, asked)
  const isToday = useToday() === today
  return (
    <Card>
      {/* The page holds its day past midnight. */}
      <CardHead title={isToday ? 'How does your skin feel today?' : 'How did your skin feel yesterday?'} />
      {form.isOpen ? <Editor form={form} /> : form.shown && <Summary checkin={form.shown} onEdit={form.edit} />}
      <ErrorLine text={form.error} />
      <View style={styles.rule}>
        <Rule />
      </View>
      <WeekFaces today={today} days={form.days} />
    </Card>
  )
}

function Editor({ form }: { form: SkinCheckinForm }) {
  const { shown, busy } = form
  // The first word ends the way back, and not the line: the next word is tapped where it stands.
  const [isSaid, setSaid] = useState(false)
  if (form.canUndo && !isSaid) setSaid(true)
  return (
    <>
      <Faces value={form.feel} onPick={form.pickFeel} disabled={busy === 'undo'} />
      {isSaid && shown && !form.takenBack && (
        <Gliding style={styles.said}>
          <UndoLine
            text={`${form.isFeelStored && !form.error ? 'Saved. ' : ''}Skin felt ${feelLabel(shown.feel)?.toLowerCase()}.`}
            label={busy === 'undo' ? 'Undoing…' : 'Undo'}
            disabled={busy !== null}
            onUndo={form.canUndo ? form.undo : null}
          />
        </Gliding>
      )}
      {form.takenBack && <Soft text="Taken back." style={styles.said} />}
      {(shown || form.hasLine) && (
        <Gliding entering={rise()} style={styles.more}>
          {shown && (
            <>
              <Words
                label="Words for it"
                words={SKIN_TAGS}
                chosen={shown.tags}
                disabled={busy === 'undo'}
                onTap={(word) => form.toggle('tags', word)}
              />
              <Words
                label="Anything around it?"
                words={SKIN_FACTORS}
                chosen={shown.factors}
                disabled={busy === 'undo'}
                onTap={(word) => form.toggle('factors', word)}
              />
            </>
          )}
          <Field
            multiline
            label="A line about it, if you like"
            placeholder="Optional"
            maxLength={MOST_NOTE}
            value={form.line}
            onChangeText={form.write}
            style={styles.field}
          />
          {form.typedOn && <Soft text={`You typed this ${form.typedOn}. It is kept for today.`} style={styles.typed} />}
          <Foot form={form} />
        </Gliding>
      )}
    </>
  )
}

function Foot({ form }: { form: SkinCheckinForm }) {
  const { shown, busy, isNewLine } = form
  if (!shown) return isNewLine ? <Soft text="Not saved yet. Tap a face, then Save." /> : null
  if (!isNewLine) return <LinkText tone="quiet" label="Done" onPress={form.close} />
  return (
    <View style={styles.foot}>
      <QuietButton label="Save" loading={busy === 'line'} disabled={busy !== null} onPress={form.saveLine} />
      <LinkText
        tone="quiet"
        label="Keep it as it was"
        style={styles.beside}
        disabled={busy !== null}
        onPress={form.keepAsItWas}
      />
    </View>
  )
}

type WordsProps = {
  label: string
  words: readonly string[]
  chosen: readonly string[]
  disabled: boolean
  onTap: (word: string) => void
}

function Words({ label, words, chosen, disabled, onTap }: WordsProps) {
  const look = useNotebook()
  return (
    <View role="group" aria-label={label} style={styles.words}>
      <Text style={kicker(look)}>{label}</Text>
      <ChipRow>
        {words.map((word) => (
          <Chip
            small
            key={word}
            label={word}
            selected={chosen.includes(word)}
            disabled={disabled}
            onPress={() => onTap(word)}
          />
        ))}
      </ChipRow>
    </View>
  )
}

function Summary({ checkin, onEdit }: { checkin: SkinCheckin; onEdit: () => void }) {
  const look = useNotebook()
  const words = checkin.tags.map(within).join(', ').toLowerCase()
  return (
    <View style={styles.summary}>
      <Text allowFontScaling={false} style={styles.face}>
        {feelFace(checkin.feel)}
      </Text>
      <Text numberOfLines={2} style={face(look, 'semibold', 15, styles.sentence)}>
        {feelLabel(checkin.feel)}
        {words !== '' && ` · ${words}`}
      </Text>
      <LinkText label="Edit" spoken="Edit today's check-in" style={styles.beside} onPress={onEdit} />
    </View>
  )
}

const styles = StyleSheet.create({
  beside: { alignSelf: 'center' },
  rule: { marginVertical: 4 },
  said: { marginTop: 10 },
  more: { marginTop: 16 },
  words: { gap: 8, marginBottom: 16 },
  field: { marginBottom: 12 },
  typed: { marginBottom: 12 },
  foot: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16 },
  summary: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  face: { fontSize: 25, lineHeight: 34 },
  sentence: { flex: 1, lineHeight: 21 },
})
