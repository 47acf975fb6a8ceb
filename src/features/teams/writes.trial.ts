import { inTeamGoal, tried } from '@/core/data/write-trials'
import { mondayOf } from '@/core/days'
import { saveRevisit } from './closing/revisit-store'
import { saveNote } from './goal/notes-store'
import { createTask, editComment, postComment, updateTask } from './task-store'
import { createVision, saveVisionWhy } from './team-store'

/** What was sent counts as seen. */
const sent: string[] = []

const aTask = {
  ...inTeamGoal,
  before: async (people: Parameters<typeof inTeamGoal.before>[0]) => {
    const goal = await inTeamGoal.before(people)
    const task = await people.other.client
      .from('team_tasks')
      .insert({ vision_id: goal, title: 'Pay' })
      .select('id')
      .single()
    return { goal, task: task.data?.id as string }
  },
  shut: (people: Parameters<typeof inTeamGoal.shut>[0], { goal }: { goal: string }) => inTeamGoal.shut(people, goal),
}

export default [
  tried('team_visions.title', {
    again: 'same',
    make: ({ uid, id, words }) =>
      createVision(uid, { id, title: words, description: '', category: 'custom', isPublic: false }),
  }),
  tried('team_visions.why', {
    before: async ({ me }) =>
      (await me.client.from('team_visions').insert({ owner_id: me.id, title: 'Swim' }).select('id').single()).data?.id,
    again: 'same',
    make: ({ at, words }) => saveVisionWhy(at, words),
    change: ({ row, words }) => saveVisionWhy(row.id, words),
  }),
  tried('team_tasks.title', {
    ...inTeamGoal,
    make: ({ at, id, words }) => createTask({ id, visionId: at, title: words, sortOrder: 1 }),
    change: ({ row, words }) => updateTask(row.id, { title: words }),
    beside: { description: 'Lane 4' },
  }),
  tried('team_task_comments.content', {
    ...aTask,
    make: ({ at, id, words }) => postComment(id, at.task, words),
    change: ({ row, words, seen }) => editComment(row.id, words, seen),
    over: true,
  }),
  tried('team_check_ins.content', {
    ...inTeamGoal,
    again: 'same',
    make: ({ at, uid, words, today }) => {
      sent.push(words)
      return saveNote(at, uid, mondayOf(today), { content: words, onlyMe: false }, sent)
    },
  }),
  tried('vision_revisits.note', {
    ...inTeamGoal,
    again: 'same',
    make: ({ at, uid, words, today }) => saveRevisit(at, uid, today, { answer: 'changed', note: words }),
  }),
]
