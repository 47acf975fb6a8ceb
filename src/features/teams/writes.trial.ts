import { inTeamGoal, tried } from '@/core/data/write-trials'
import { mondayOf } from '@/core/days'
import { saveRevisit } from './closing/revisit-store'
import { saveNote } from './goal/notes-store'
import { changeText, createTask, editComment, postComment } from './task-store'
import { createVision, saveVisionWhy } from './team-store'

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
    make: ({ uid, id, words }) =>
      createVision(uid, { id, title: words, description: '', category: 'custom', isPublic: false }),
  }),
  tried('team_visions.why', {
    before: async ({ me }) =>
      (await me.client.from('team_visions').insert({ owner_id: me.id, title: 'Swim' }).select('id').single()).data?.id,
    again: 'same',
    make: ({ at, words, seen }) => saveVisionWhy(at, words, seen),
    change: ({ row, words, seen }) => saveVisionWhy(row.id, words, seen),
  }),
  tried('team_tasks.title', {
    ...inTeamGoal,
    make: ({ at, id, words }) => createTask({ id, visionId: at, title: words, sortOrder: 1 }),
    change: ({ row, words, seen }) => changeText(row.id, { title: words }, seen),
    beside: { description: 'Lane 4' },
  }),
  tried('team_task_comments.content', {
    ...aTask,
    make: ({ at, id, words }) => postComment(id, at.task, words),
    change: ({ row, words, seen }) => editComment(row.id, words, seen),
  }),
  tried('team_check_ins.content', {
    ...inTeamGoal,
    again: 'over',
    make: ({ at, uid, words, today, seen }) =>
      saveNote(at, uid, mondayOf(today), { content: words, onlyMe: false }, seen),
  }),
  tried('vision_revisits.note', {
    // Whoever has left may still change what they said.
    before: inTeamGoal.before,
    again: 'over',
    make: ({ at, uid, words, today, seen }) => saveRevisit(at, uid, today, { answer: 'changed', note: words }, seen),
  }),
]
