import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useParams } from '@/core/use-params'
import { KeptWords } from '@/ui/kept-words'
import { Card, CardHead, PageHeader, QuietButton, SkeletonCard } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { noteCompletion } from '../activity-words'
import { ActivityFeed } from '../goal/activity-feed'
import { isLeading } from '../team-rules'
import { useTaskWeek } from '../use-task-week'
import { Comments } from './comments'
import { DeleteTask } from './delete-task'
import { commentKey, draftKey } from './draft-keys'
import { GivenTo } from './given-to'
import { Subtasks } from './subtasks'
import { TaskFacts, TaskFields } from './task-fields'
import { TaskWords } from './task-words'
import { useTaskFields } from './use-task-fields'
import { type Shown, useTaskPage } from './use-task-page'

/** One task of a team goal: what it is, who does it, and what is said about it. */
export default function VisionTaskScreen() {
  const { id = '', visionId } = useParams<{ id: string; visionId?: string }>()
  return <TaskById key={id} id={id} visionId={visionId} />
}

function TaskById({ id, visionId }: { id: string; visionId?: string }) {
  const state = useTaskPage(id)
  const { load, page } = state
  const home = page?.task.visionId || visionId
  const back = () => goBack(home ? `/team/${home}` : '/teams')
  return (
    <Page
      header={<PageHeader title="Task" eyebrow={page?.visionTitle} onBack={back} />}
      load={page === null ? undefined : load}
      failed="Couldn't load this task"
      failedAgain="Couldn't load this"
      waiting={[140, 110, 160].map((height) => <SkeletonCard key={height} height={height} />)}
    >
      {(page === null || page?.isLeft) && <Gone isLeft={!!page} onBack={back} />}
      {page !== undefined && !page?.myRole && (
        <>
          <KeptWords title="Your comment" draft={commentKey(state.uid, id)} field="text" />
          <KeptWords title="Your description" draft={draftKey(state.uid, id)} field="description" />
        </>
      )}
      {page?.isLeft && <Comments shown={{ ...state, page, isMember: false }} />}
      {page && !page.isLeft && <Content shown={{ ...state, page, isMember: page.myRole !== null }} onDeleted={back} />}
    </Page>
  )
}

function Gone({ isLeft, onBack }: { isLeft: boolean; onBack: () => void }) {
  const look = useNotebook()
  return (
    <Card style={{ gap: 10 }}>
      <Text role="heading" aria-level={2} style={face(look, 'bold', 17, { lineHeight: 23 })}>
        {isLeft ? "You aren't in this team goal any more" : "This task isn't here any more"}
      </Text>
      <Soft
        text={
          isLeft
            ? 'The people there go on reading what you said about this task, until you delete it.'
            : 'It may have been deleted, or it belongs to a team goal you are not in.'
        }
      />
      <QuietButton label="Back" onPress={onBack} style={{ alignSelf: 'flex-start', marginTop: 4 }} />
    </Card>
  )
}

function Content({ shown: loaded, onDeleted }: { shown: Shown; onDeleted: () => void }) {
  const { uid, page, isMember } = loaded
  const { task, completedAt, myRole, members } = page
  const week = useTaskWeek(isMember && !completedAt ? task.visionId : null)
  const fields = useTaskFields(loaded, (status) => {
    if (status === 'done') noteCompletion(task.visionId)
    week.moved(task, status)
  })
  const shown = { ...loaded, page: { ...page, task: fields.task } }
  return (
    <>
      <TaskWords shown={shown} fields={fields} week={week} />
      {isMember ? <TaskFields shown={shown} fields={fields} /> : <TaskFacts shown={shown} problem={fields.error} />}
      {isMember && <GivenTo shown={shown} />}
      <Subtasks shown={shown} />
      <Comments shown={shown} />
      {isMember && (
        <Card style={{ gap: 12 }}>
          <CardHead title="What happened" />
          <ActivityFeed
            bare
            visionId={task.visionId}
            uid={uid}
            taskId={task.id}
            nameOf={(id) => members.find((member) => member.id === id)?.name}
          />
        </Card>
      )}
      {isLeading(myRole) && <DeleteTask taskId={task.id} uid={uid} onDeleted={onDeleted} />}
    </>
  )
}
