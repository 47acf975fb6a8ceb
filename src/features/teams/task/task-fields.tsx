import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { parseDay } from '@/core/days'
import { useNotebook } from '@/core/look/notebook'
import { plainDigits } from '@/core/numbers'
import { useFontScale } from '@/platform/text-size'
import { warn } from '@/ui/haptics'
import { Card, CardHead, Chip, QuietButton, Rule } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, TextBox } from '@/ui/screen-kit'
import { STATUS_LOOK } from '../board/status-look'
import { dueChoices, dueInfo } from '../due-words'
import { PRIORITIES, PRIORITY_LABEL, STATUS_LABEL, STATUSES } from '../task-rules'
import type { TaskFieldWrites } from './use-task-fields'
import type { Shown } from './use-task-page'

const dueWords = ({ page: { task }, today }: Shown) => dueInfo(task.dueDate, task.status, today)?.text ?? 'No due date'

/**
 * How a task stands, for whoever only reads. Somebody who was taken out of the goal with the page open reads here why their
 * last press wasn't saved: the buttons are gone by then.
 */
export function TaskFacts({ shown, problem }: { shown: Shown; problem: string | null }) {
  const { status, priority } = shown.page.task
  return (
    <Card>
      <CardHead alone title="Status" right={STATUS_LABEL[status]} />
      <Rule />
      <CardHead alone title="Priority" right={PRIORITY_LABEL[priority]} />
      <Rule />
      <CardHead alone title="Due" right={dueWords(shown)} />
      <ErrorLine text={problem} />
    </Card>
  )
}

/** The status, priority and day of a task, for its members to change. */
export function TaskFields({ shown, fields }: { shown: Shown; fields: TaskFieldWrites }) {
  const looks = STATUS_LOOK(useNotebook())
  // Large letters need the line for themselves.
  const fieldWidth = 180 * useFontScale()
  const { today } = shown
  const { status, priority, dueDate } = shown.page.task
  const [typed, setTyped] = useState('')
  const [problem, setProblem] = useState<string | null>(null)

  const changeDue = async (date: string | null) => {
    setProblem(null)
    if (await fields.changeDue(date)) setTyped((now) => (now === typed ? '' : now))
  }
  const typedDay = parseDay(typed.trim())
  const setTypedDue = () => {
    if (typedDay) return void changeDue(typedDay)
    warn()
    setProblem('Type the date as YYYY-MM-DD, for example 2026-11-14.')
  }

  return (
    <Card>
      <CardHead title="Status" />
      <ChipRow style={styles.chips}>
        {STATUSES.map((one) => (
          <Chip
            key={one}
            label={looks[one].title}
            icon={looks[one].icon}
            selected={one === status}
            onPress={() => void fields.changeStatus(one)}
          />
        ))}
      </ChipRow>
      <Rule />
      <CardHead title="Priority" />
      <ChipRow style={styles.chips}>
        {PRIORITIES.map((one) => (
          <Chip
            key={one}
            label={PRIORITY_LABEL[one]}
            selected={one === priority}
            onPress={() => void fields.changePriority(one)}
          />
        ))}
      </ChipRow>
      <Rule />
      <CardHead title="Due" right={dueWords(shown)} />
      <ChipRow style={styles.chips}>
        {dueChoices(today).map(({ label, date }) => (
          <Chip key={label} label={label} selected={date === dueDate} onPress={() => void changeDue(date)} />
        ))}
      </ChipRow>
      <View style={styles.typed}>
        <TextBox
          placeholder="Or type YYYY-MM-DD"
          aria-label="Due date, as year, month and day"
          value={typed}
          keyboardType="numbers-and-punctuation"
          maxLength={10}
          onChangeText={(text) => {
            setTyped(plainDigits(text).replace(/[^\d-]/g, ''))
            setProblem(null)
          }}
          returnKeyType="done"
          onSubmitEditing={setTypedDue}
          // Many go on without "Set".
          onBlur={() => typedDay && void changeDue(typedDay)}
          style={[styles.field, { flexBasis: fieldWidth }]}
        />
        <QuietButton label="Set" disabled={typed === '' || fields.isBusy('due')} onPress={setTypedDue} />
      </View>
      <ErrorLine text={problem} />
      <ErrorLine text={fields.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  chips: { marginBottom: 4 },
  typed: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 9, marginTop: 10 },
  field: { flexGrow: 1, flexShrink: 1, minWidth: 0 },
})
