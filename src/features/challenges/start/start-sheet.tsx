import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { cutText } from '@/core/cut-text'
import { chosenAmong } from '@/core/data/chosen'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { loadMyCircles, type MyCircle } from '@/features/circles/my-circles'
import { saved } from '@/features/circles/saved'
import { FieldsShut } from '@/ui/fields-shut'
import { Skeleton } from '@/ui/motion/press'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, SectionLabel, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { asRead, CHALLENGE_TEMPLATES, checkNew, LENGTHS, nextMonday, UNITS } from '../challenge-rules'
import { createChallenge } from '../challenge-store'
import { NumberField } from '../number-field'
import { draftOf, forCircle, fromTemplate, NEW_CHALLENGE, type StartForm, targetText, titleOf } from './start-rules'

type Props = {
  visible: boolean
  /** For a circle's own page: the challenge is with that circle. */
  circleId?: string
  circleName?: string | null
  onClose: () => void
  onStarted: (id: string) => void
}

/** Starts a challenge, alone or with one of one's circles. */
export function ChallengeStartSheet({ visible, onClose, ...form }: Props) {
  return (
    <Sheet bare visible={visible} onClose={onClose}>
      <NewChallenge {...form} onClose={onClose} />
    </Sheet>
  )
}

const NOT_STARTED = "Couldn't start it. Check your connection and try again."

function NewChallenge({ circleId: fixed, circleName, onClose, onStarted }: Omit<Props, 'visible'>) {
  const look = useNotebook()
  const uid = useUserId()
  const today = useToday()
  // What is begun for one circle is never sent as another's.
  const key = `wendlow:challenge-new:draft:${uid}${fixed ? `:${fixed}` : ''}`
  const draft = useDraft(key, NEW_CHALLENGE, 'challenges', true)
  const circles = useCircles(uid, today)
  // A form may have been begun in a circle that the person has left since.
  const circle = fixed ? { id: fixed } : chosenAmong(circles.all, draft.value.circleId)
  const isWaiting = circle === undefined
  const form = { ...draft.value, circleId: isWaiting ? draft.value.circleId : (circle?.id ?? null) }
  const size = circles.sizeOf(form.circleId)
  const action = useAction({ form: key })

  const solo = form.circleId === null
  const change = (part: Partial<StartForm>) => {
    draft.change(part)
    action.say(null)
  }
  const start = () => {
    let id = ''
    let isOpen = false
    const write = async () => {
      // Without the circle's size a rightful target would be refused.
      const known = solo || form.kind === 'amount' ? size : (size ?? (await circles.askSize(form.circleId)))
      if (!solo && form.kind === 'days' && known === null) return NOT_STARTED
      const wanted = draftOf(form, known, today)
      const refusal = checkNew(wanted, known)
      if (refusal) return refusal
      const made = await draft.save((_, newId) => createChallenge({ ...wanted, id: newId, uid }))
      if (made.state === 'ready') id = made.value
      return saved(made, NOT_STARTED)
    }
    return action.run('start', write, {
      failed: NOT_STARTED,
      close: () => {
        isOpen = true
        onClose()
      },
      open: () => isOpen && onStarted(id),
    })
  }

  return (
    <SheetBody
      error={action.error}
      foot={
        <PrintedButton
          label="Start the challenge"
          loading={action.busy !== null}
          disabled={isWaiting || form.title.trim().length < 3}
          onPress={start}
        />
      }
    >
      <Text style={[kicker(look), styles.over]}>New challenge</Text>
      <SheetTitle text="Start a challenge" />
      <Soft
        text="A short stretch with one bar to fill. Nobody loses: at the end it says what you did."
        style={styles.line}
      />
      <SectionLabel text="With" />
      {fixed ? (
        <Text style={face(look, 'semibold', 16, { ...styles.fixed, lineHeight: 22 })}>
          {circleName || circles.nameOf(fixed) || 'Your circle'}
        </Text>
      ) : (
        <>
          <ChipRow style={styles.chips}>
            <Chip label="Just me" selected={solo} onPress={() => change(forCircle(form, null))} />
            {circles.all?.map(({ id, name }) => (
              <Chip key={id} label={name} selected={id === form.circleId} onPress={() => change(forCircle(form, id))} />
            ))}
            {isWaiting && !circles.failed && <Skeleton width={110} height={34} radius={17} />}
          </ChipRow>
          {circles.failed && (
            <View style={styles.chips}>
              <LoadError compact title="Couldn't load your circles" onRetry={circles.reload} />
            </View>
          )}
        </>
      )}
      <SectionLabel text="Start from" />
      <ChipRow style={styles.chips}>
        {CHALLENGE_TEMPLATES.map((template) => (
          <Chip
            key={template.key}
            label={titleOf(template, solo)}
            selected={form.title === titleOf(template, solo)}
            onPress={() => change(fromTemplate(template, solo))}
          />
        ))}
      </ChipRow>
      <FieldsShut value={action.busy !== null}>
        <SectionLabel text="Name" />
        <TextBox
          aria-label="Name"
          placeholder={solo ? 'Walk 100 km' : 'Walk 300 km together'}
          maxLength={80}
          value={form.title}
          onChangeText={(title) => change({ title: cutText(title, 80) })}
          style={styles.chips}
        />
        <WhatCounts form={form} size={size} onChange={change} />
      </FieldsShut>
      <SectionLabel text="How long" />
      <ChipRow style={styles.chips}>
        {LENGTHS.map((days) => (
          <Chip key={days} label={`${days} days`} selected={days === form.days} onPress={() => change({ days })} />
        ))}
      </ChipRow>
      <SectionLabel text="Starts" />
      <ChipRow>
        <Chip label="Today" selected={form.start === 'today'} onPress={() => change({ start: 'today' })} />
        <Chip
          label={`Next Monday, ${dateWords(nextMonday(today), 'date')}`}
          selected={form.start === 'monday'}
          onPress={() => change({ start: 'monday' })}
        />
      </ChipRow>
    </SheetBody>
  )
}

type PartProps = { form: StartForm; size: number | null; onChange: (part: Partial<StartForm>) => void }

/** The kind, the unit and the target. */
function WhatCounts({ form, size, onChange }: PartProps) {
  const { kind, circleId, unit, ownUnit } = form
  const solo = circleId === null
  const target = targetText(form, size)
  const isAmount = kind === 'amount'
  const [typing, setTyping] = useState(false)
  // A challenge can't be changed once it runs: better to see now that "2,500" km are 2.5. What was typed stays, as the unit may
  // come after it.
  const isRead = isAmount && !typing && unit.trim() !== ''
  return (
    <>
      <SectionLabel text="Kind" />
      <ChipRow style={styles.chips}>
        <Chip
          label="Show up N days"
          selected={!isAmount}
          onPress={() => onChange({ kind: 'days', target: form.target ?? target })}
        />
        <Chip
          label="Add up an amount"
          selected={isAmount}
          onPress={() => onChange({ kind: 'amount', unit: unit || 'km', target: form.target ?? target })}
        />
      </ChipRow>
      {isAmount && (
        <>
          <SectionLabel text="Unit" />
          <ChipRow style={styles.chips}>
            {UNITS.map((word) => (
              <Chip
                key={word}
                label={word}
                selected={!ownUnit && word === unit}
                onPress={() => onChange({ unit: word, ownUnit: false })}
              />
            ))}
            <Chip
              label="Your own"
              selected={ownUnit}
              onPress={() => onChange({ ownUnit: true, unit: UNITS.some((word) => word === unit) ? '' : unit })}
            />
          </ChipRow>
          {ownUnit && (
            <TextBox
              aria-label="Your own unit"
              placeholder="push ups, glasses, laps"
              maxLength={20}
              value={unit}
              onChangeText={(word) => onChange({ unit: cutText(word, 20) })}
              style={styles.chips}
            />
          )}
        </>
      )}
      <NumberField
        label={isAmount ? (solo ? 'Target' : 'Shared target') : solo ? 'How many days' : 'Days together'}
        unit={isAmount ? unit.trim() : 'days'}
        keyboardType={isAmount ? 'decimal-pad' : 'number-pad'}
        placeholder={isAmount ? '300' : '20'}
        maxLength={10}
        value={isRead ? asRead(target, unit) : target}
        onFocus={() => setTyping(true)}
        onChangeText={(text) => onChange({ target: text.slice(0, 10) })}
        onBlur={() => setTyping(false)}
      />
      {!isAmount && !solo && <Soft size={13.5} text="Every day each person shows up adds one." style={styles.note} />}
    </>
  )
}

/** The person's circles by name, with their sizes. */
function useCircles(uid: string, today: string) {
  const load = useLoad(`my-circles:${uid}:${today}`, () => loadMyCircles(today), ['circles', 'circle_members'])
  const all = load.data && (load.data.state === 'ready' ? load.data.value : [])
  const find = (circles: MyCircle[] | null, id: string | null) => circles?.find((circle) => circle.id === id)
  return {
    /** Null until they are there. */
    all,
    failed: load.failed && !all,
    reload: load.reload,
    nameOf: (id: string) => find(all, id)?.name,
    sizeOf: (id: string | null) => find(all, id)?.memberCount ?? null,
    /** Asks once more, for whoever presses before the first answer or after a failed one. */
    askSize: async (id: string | null) => {
      const answer = await loadMyCircles(today)
      return (answer.state === 'ready' && find(answer.value, id)?.memberCount) || null
    },
  }
}

const styles = StyleSheet.create({
  over: { marginBottom: 4 },
  line: { marginTop: 6, marginBottom: 10 },
  chips: { marginBottom: 12 },
  fixed: { marginBottom: 14 },
  note: { marginTop: -4, marginBottom: 12 },
})
