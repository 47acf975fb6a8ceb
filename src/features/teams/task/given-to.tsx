import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { success } from '@/ui/haptics'
import { Card, CardHead, QuietButton, Rule, TickBox } from '@/ui/notebook-kit'
import { LinkText, RowError, useLastPress } from '@/ui/screen-kit'
import { InitialsDot } from '../board/people'
import { outcomeOf } from '../refusal'
import { assignTask, unassignTask } from '../task-store'
import type { TeamMember } from '../team-rules'
import { NOT_SAVED, type Shown } from './use-task-page'

/** So many people show at first, in a large team. */
const FIRST = 8

/** Who does a task: members give it to each other, or take it. */
export function GivenTo({ shown: { uid, page, changeTask } }: { shown: Shown }) {
  const look = useNotebook()
  const { members } = page
  const put = (id: string, holds: boolean) =>
    changeTask(({ assignees }) => {
      const others = assignees.filter((one) => one !== id)
      return { assignees: holds ? [...others, id] : others }
    })
  const ticks = useLastPress<boolean>(`given ${page.task.id}`, { stored: put })
  const given = new Set([...page.task.assignees, ...members.map(({ id }) => id)])
  const assignees = [...given].filter((id) => ticks.shown(id, page.task.assignees.includes(id)))
  const task = { ...page.task, assignees }
  const count = assignees.length
  // Oneself and those who have it come before the others, and stay when they give it back.
  const [near] = useState(() => {
    const isNear = ({ id }: TeamMember) => id === uid || task.assignees.includes(id)
    const sorted = [...members].sort((a, b) => Number(isNear(b)) - Number(isNear(a)))
    return new Set(sorted.slice(0, FIRST).map(({ id }) => id))
  })
  const [showsAll, setShowsAll] = useState(members.length <= FIRST + 2)
  const people = showsAll ? members : members.filter(({ id }) => near.has(id) || task.assignees.includes(id))

  /** One write a person: a task is given to one after another, without waiting for each. */
  const toggle = async (id: string) => {
    const held = task.assignees.includes(id)
    const stored = await ticks.press(id, held, !held, async (holds) =>
      outcomeOf(await (holds ? assignTask : unassignTask)(task.id, id), NOT_SAVED),
    )
    if (stored === undefined) return
    put(id, stored)
    if (stored !== held) success()
  }

  return (
    <Card>
      <CardHead title="Given to" right={count === 0 ? 'Nobody yet' : count === 1 ? '1 person' : `${count} people`} />
      <View>
        {people.map(({ id, name }, place) => {
          const held = task.assignees.includes(id)
          return (
            <View key={id}>
              {place > 0 && <Rule />}
              <View style={styles.person}>
                <InitialsDot name={name} size={30} ring={look.lineStrong} />
                <Text style={face(look, held ? 'bold' : 'regular', 15, { ...styles.name, lineHeight: 21 })}>
                  {within(name)}
                  {id === uid && <Text style={face(look, 'regular', 13, { color: look.inkSoft })}>{'  you'}</Text>}
                </Text>
                <TickBox
                  label={id === uid ? 'Give this task to you' : `Give this task to ${name}`}
                  state={held ? 'done' : 'todo'}
                  onPress={() => void toggle(id)}
                />
              </View>
              <RowError text={ticks.errorOf(id)} />
            </View>
          )
        })}
        {people.length < members.length && (
          <LinkText label={`Show all ${members.length} people`} onPress={() => setShowsAll(true)} style={styles.all} />
        )}
      </View>
      {task.status !== 'done' && !task.assignees.includes(uid) && (
        <QuietButton label="Take this" icon="hand-left-outline" onPress={() => void toggle(uid)} style={styles.take} />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  person: { flexDirection: 'row', alignItems: 'center', gap: 11, minHeight: 34 },
  name: { flex: 1 },
  all: { marginTop: 14 },
  take: { alignSelf: 'flex-start', marginTop: 14 },
})
