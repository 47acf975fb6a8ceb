/*
 * Draws the form in which a routine is made or changed. The draft lives in useEditor: the fields
 * read its value and hand each change back through change, and the button at the foot saves it.
 * Habits, the skincare shelf and the Ramadan times load on their own, and the parts that need them
 * adapt until they are there. Saving and the side actions report separately, but either one shuts
 * the whole form while it runs.
 */
import type { ReactNode } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedRef } from 'react-native-reanimated'
import { useLoad } from '@/core/data/use-load'
import { FAITH_ENABLED } from '@/core/switches'
import { FieldsShut } from '@/ui/fields-shut'
import { rise } from '@/ui/motion-kit'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Chip, ChipRow, DayChips, ErrorLine, Field, LinkText, OtherVersion, Soft } from '@/ui/screen-kit'
import { ANCHORS, PART_REMIND_AT, PARTS, partLabel } from '../routine-rules'
import { loadHabitChoices, loadRamadanTimes } from '../routines-store'
import type { StepDraft } from '../save-routine'
import { type EditorDraft, isComplete, sameTime } from './draft-rules'
import type { Subject } from './editor-store'
import { MarkChips } from './mark-chips'
import { Part } from './part'
import { SkinOrder } from './skin-order'
import { StepsCard } from './steps-card'
import { RamadanPicker, ReminderPicker } from './time-pickers'
import { type Editor, useEditor } from './use-editor'
import { useShelf } from './use-shelf'

/** How a person reads what another phone has saved. */
const SAYS = {
  name: 'Name',
  anchor: 'It comes after',
  part: partLabel,
  // Null is a choice of its own here, no reminder, so it gets words too.
  remindAt: (at: string | null) => (at ? `Reminder at ${at}` : 'No reminder'),
  // One line a step, with empty parts left out: "Boil", 5 minutes and no note read "Boil · 5 min".
  // Zero minutes are left out as well.
  steps: (steps: readonly StepDraft[]) =>
    steps
      .map(({ title, minutes, note }) => [title, minutes && `${minutes} min`, note].filter(Boolean).join(' · '))
      .join('\n'),
}

type Props = {
  header: ReactNode
  uid: string
  /**
   * Its id decides whether the button for putting the routine away is shown; without one there is
   * none.
   */
  subject: Subject
  start: EditorDraft
  /** Begins anew with this. */
  onStart: (draft: EditorDraft | null) => void
}

export function EditorForm({ header, uid, subject, start, onStart }: Props) {
  // The same ref goes to Page and to StepsCard, so that the steps can work with the page that
  // scrolls them.
  const page = useAnimatedRef<ScrollView>()
  const editor = useEditor(uid, subject, start, onStart)
  // action belongs to saving and shows its error on the page. beside belongs to the smaller
  // actions, whose errors appear next to what they concern.
  const { value, action, beside } = editor
  const habits = useLoad(`habit-choices:${uid}`, () => loadHabitChoices(uid), ['habits']).data
  // The shelf is asked for by the kind in the draft, not the stored one, so choosing Skincare in
  // the form takes effect before saving.
  const shelf = useShelf(uid, value.kind === 'skincare')
  const ramadan = useLoad(`ramadan-times:${uid}`, () => loadRamadanTimes(uid), ['routine_ramadan_times']).data
  // The stored time in the form that the pickers compare, or null while loading, after a failed
  // load or when none is set. With the faith switch off, a time found here still shows the picker,
  // so that it can be taken away.
  const ramadanAt = ramadan?.state === 'ready' ? sameTime(ramadan.value[value.id]) : null
  // beside holds one error and the key of its place. Asking by key keeps a failure to put the
  // routine away from also showing at the top under 'over'.
  const errorOf = (key: string) => (beside.errorAt === key ? beside.error : null)
  // Joined so that saving and a side action can't be started over each other: this shuts the
  // fields, the save button and the button for putting away.
  const busy = action.busy !== null || beside.busy !== null

  // The fields wait for editor.ready, while the header and the foot are drawn from the start.
  // Saving also needs a name and at least one step with a title, as isComplete tells.
  return (
    <Page
      ref={page}
      header={header}
      error={action.error}
      foot={
        <PrintedButton
          label="Save routine"
          loading={action.busy !== null}
          disabled={!isComplete(value) || busy}
          onPress={editor.save}
        />
      }
    >
      {editor.ready && (
        <FieldsShut value={busy}>
          {editor.restored && (
            <View style={styles.restored}>
              <Soft text="Picked up where you left off." style={styles.shrinks} />
              <LinkText label="Start over" disabled={busy} onPress={editor.startOver} />
            </View>
          )}
          <ErrorLine text={errorOf('over')} />
          {editor.unkept && <Soft text="Your phone can't keep this while you write. Save before you leave." />}
          <Animated.View entering={rise(0)}>
            <Card>
              <Field
                label="Name"
                placeholder="Morning"
                value={value.name}
                onChangeText={(name) => editor.change({ name })}
                maxLength={60}
              />
              <MarkChips chosen={value.emoji} onChoose={(emoji) => editor.change({ emoji })} />
            </Card>
          </Animated.View>
          <Animated.View entering={rise(1)}>
            <WhenCard editor={editor} />
          </Animated.View>
          <Animated.View entering={rise(2)}>
            <Card style={styles.card}>
              <Part label="Days">
                <DayChips value={value.days} onChange={(days) => editor.change({ days })} />
              </Part>
              <Part label="Reminder">
                <ReminderPicker
                  part={value.part}
                  at={value.remindAt}
                  notificationsOff={editor.notificationsOff}
                  onChange={(remindAt) => {
                    editor.change({ remindAt })
                    // Only clearing the time calls this; moving it to another hour leaves the
                    // reminder wanted.
                    if (!remindAt) editor.forgetToRemind()
                  }}
                  onRemind={() => {
                    // The usual time for the chosen part of day goes into the draft at once,
                    // without waiting for what askToRemind brings.
                    editor.change({ remindAt: PART_REMIND_AT[value.part] })
                    void editor.askToRemind()
                  }}
                />
              </Part>
              {ramadan?.state === 'ready' && (FAITH_ENABLED || ramadanAt) && (
                <RamadanPicker
                  part={value.part}
                  at={value.ramadanAt === undefined ? ramadanAt : sameTime(value.ramadanAt)}
                  onChange={(at) => {
                    // Null has to be written here, not left out: undefined means untouched and
                    // shows the stored time again, while null means that the person wants none.
                    editor.change({ ramadanAt: at })
                    // Taking the time away needs no notifications, so nothing is asked then.
                    if (at) void editor.askToRemind()
                  }}
                />
              )}
            </Card>
          </Animated.View>
          <Animated.View entering={rise(3)}>
            <StepsCard
              editor={editor}
              habits={habits?.state === 'ready' ? habits.value : null}
              shelf={shelf}
              page={page}
            />
          </Animated.View>
          {shelf && <SkinOrder uid={uid} editor={editor} shelf={shelf} />}
          <OtherVersion form={editor.other} action={action} says={SAYS} />
          {subject.id && (
            <View style={styles.away}>
              <ErrorLine text={errorOf('away')} />
              <QuietButton
                label="Put this routine away"
                loading={beside.busy === 'away'}
                disabled={busy}
                onPress={editor.putAway}
              />
            </View>
          )}
        </FieldsShut>
      )}
    </Page>
  )
}

/** What kind of routine it is, and the moment that it belongs to. */
function WhenCard({ editor: { value, change } }: { editor: Editor }) {
  // Trimmed only for comparing with the chips, so a trailing space doesn't unselect one. The field
  // keeps the text just as it was typed.
  const anchor = value.anchor.trim()
  // Kind and time of day are choices in which one stays selected: pressing it again sets the same
  // value. The chips for the anchor toggle, and pressing the selected one empties the field.
  return (
    <Card style={styles.card}>
      <Part label="Kind">
        <ChipRow>
          <Chip
            label="Everyday routine"
            selected={value.kind === 'routine'}
            onPress={() => change({ kind: 'routine' })}
          />
          <Chip label="Skincare" selected={value.kind === 'skincare'} onPress={() => change({ kind: 'skincare' })} />
        </ChipRow>
      </Part>
      <Part label="Time of day">
        <ChipRow>
          {PARTS.map((part) => (
            <Chip key={part} label={partLabel(part)} selected={value.part === part} onPress={() => change({ part })} />
          ))}
        </ChipRow>
      </Part>
      <View style={styles.anchor}>
        <Field
          label="It comes after"
          placeholder="After I make coffee"
          hint="Tie it to something you already do. A clear moment works best."
          value={value.anchor}
          onChangeText={(text) => change({ anchor: text })}
          maxLength={80}
          style={styles.field}
        />
        <ChipRow>
          {ANCHORS.map((text) => (
            <Chip
              small
              key={text}
              label={text}
              selected={text === anchor}
              onPress={() => change({ anchor: text === anchor ? '' : text })}
            />
          ))}
        </ChipRow>
      </View>
    </Card>
  )
}

/**
 * The anchor field gives up its bottom margin because the gap of the View around it already sets
 * the distance to the chips.
 */
const styles = StyleSheet.create({
  restored: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10, marginBottom: 14 },
  shrinks: { flexShrink: 1 },
  card: { gap: 18 },
  anchor: { gap: 10 },
  field: { marginBottom: 0 },
  away: { alignItems: 'flex-start', marginTop: 10 },
})
