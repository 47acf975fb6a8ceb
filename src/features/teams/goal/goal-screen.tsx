import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { changed } from '@/core/data/changed'
import { useToday } from '@/core/day/use-today'
import { mondayOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Places } from '@/core/places'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { KeptWords } from '@/ui/kept-words'
import { ListPage } from '@/ui/list-page'
import { Card, CardHead, PageHeader, PrintedButton, SkeletonCard } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { goBack, SectionLabel, useAction } from '@/ui/screen-kit'
import { BoardAbove, BoardBelow, BoardTask } from '../board/board'
import { useBoard } from '../board/use-board'
import { useVisionAsks } from '../closing/use-vision-asks'
import { VisionWhy, whyKey } from '../closing/vision-why'
import { WeeklyQuestion } from '../closing/weekly-question'
import { InvitePanel } from '../joining/invite-panel'
import { outcomeOf } from '../refusal'
import { boardProgress } from '../task-rules'
import { isLeading } from '../team-rules'
import { joinVision } from '../team-store'
import { useTeam } from '../use-team'
import { ActivityFeed } from './activity-feed'
import { Ending } from './ending'
import { GoalTitle, HeadCard } from './head-card'
import { HereToday } from './here-today'
import { MemberProgress } from './member-progress'
import { Members } from './members'
import { TeamWeeks } from './team-weeks'
import { useOverall } from './use-overall'
import { useTeamDays } from './use-team-days'
import { noteKey } from './use-week-note'
import { WaysOut } from './ways-out'
import { WeekNotes } from './week-notes'

/** A team goal: how far it is, its board, and the people who share it. */
export default function TeamDetail() {
  const { id = '', title } = useParams<{ id: string; title?: string }>()
  return <GoalById key={id} id={id} knownTitle={title} />
}

function GoalById({ id, knownTitle = 'Team goal' }: { id: string; knownTitle?: string }) {
  const look = useNotebook()
  const uid = useUserId()
  const today = useToday()
  const { team, missing, changeTasks, ...load } = useTeam(id)
  const days = useTeamDays(id, uid)
  const join = useAction()
  useVisionAsks(uid)

  const vision = team?.vision
  const title = vision?.title ?? knownTitle
  const tasks = team?.tasks ?? []
  const isWaiting = team === undefined && !missing
  const isMember = !!team?.myRole
  const canEdit = isLeading(team?.myRole ?? null)
  const completed = !!vision?.completedAt
  const { overall, isSure, planCount, finished } = useOverall({ uid, visionId: id, title, tasks: team?.tasks })
  const board = useBoard({ visionId: id, tasks, changeTasks, isMember, completed, onCompleted: finished })

  const nameIn = (who: string) => team?.members.find((member) => member.id === who)?.name
  const nameOf = (who: string) => nameIn(who) ?? 'A member'
  const facts: Places['goal week'] = {
    uid,
    goalId: id,
    title,
    isMember,
    canEdit,
    completed,
    isPublic: !!vision?.isPublic,
  }
  // Nearly everybody who opens a goal is in it.
  const begun = { ...facts, isMember: isMember || isWaiting }
  const { done, total } = boardProgress(tasks)
  const refresh = () => {
    // Others may have done anything: what the cards follow is asked anew too.
    changed('team_tasks', 'team_check_ins')
    return load.refresh()
  }
  const enter = async () =>
    outcomeOf(await joinVision(id, uid), "Couldn't join this team goal right now. Try again in a moment.")

  return (
    <ListPage
      header={
        <PageHeader
          title="Team goal"
          onBack={() => goBack('/teams')}
          right={
            team?.mayJoin && (
              <PrintedButton
                small
                icon="person-add"
                label="Join"
                loading={join.busy !== null}
                onPress={() => void join.run('join', enter, { after: load.reload })}
              />
            )
          }
        />
      }
      error={join.error}
      together
      load={{ ...load, refresh, data: isWaiting ? null : true }}
      failed="Couldn't load this team goal"
      failedAgain="Couldn't load this"
      waiting={
        <>
          <Card>
            <GoalTitle title={knownTitle} />
          </Card>
          {[0, 1, 2].map((place) => (
            <SkeletonCard key={place} height={90} />
          ))}
        </>
      }
      empty={
        !team && {
          icon: 'alert-circle-outline',
          title: "This team goal isn't here any more",
          subtitle: 'It may have been deleted, or only the people in it can see it.',
          action: { label: 'Go back', onPress: () => goBack('/teams') },
        }
      }
      above={
        <>
          {!isWaiting && !isMember && (
            <KeptWords title="Your note" draft={noteKey(uid, id, mondayOf(today))} field="content" />
          )}
          {!isWaiting && !canEdit && <KeptWords title="Why it matters to you" draft={whyKey(uid, id)} field="why" />}
          {team && <HeadCard team={team} overall={overall} planCount={planCount} />}
          <Begun shown={!!team}>
            <PlacedCards place="goal week" facts={begun} order={['steps']} />
          </Begun>
          {team && vision && (
            <>
              <Card style={styles.about}>
                <CardHead title="The team goal" />
                <Text
                  selectable={!!vision.description}
                  style={face(look, 'regular', 15, {
                    lineHeight: 22,
                    ...(!vision.description && { color: look.inkFaint, fontStyle: 'italic' }),
                  })}
                >
                  {vision.description || 'No description yet.'}
                </Text>
              </Card>
              <VisionWhy vision={vision} canEdit={canEdit} />
              <PlacedCards place="goal people" facts={facts} order={['looking for members']} />
              <Ending team={team} reload={load.reload} />
              <SectionLabel text="Tasks" right={total > 0 ? `${done}/${total}` : undefined} />
              {isMember && <HereToday members={team.members} here={days.here} uid={uid} />}
              <BoardAbove board={board} />
            </>
          )}
        </>
      }
      data={team ? board.column : []}
      extraData={board.drawn}
      renderItem={({ item }) => <BoardTask board={board} task={item} nameOf={nameOf} />}
      ListFooterComponent={
        <>
          {team && <BoardBelow board={board} />}
          {team && isMember && <MemberProgress tasks={tasks} members={team.members} uid={uid} />}
          {isMember && <TeamWeeks load={days} tasks={tasks} />}
          <Begun shown={!!team}>
            <PlacedCards place="goal below" facts={begun} order={['attempts']} />
          </Begun>
          {vision && isMember && !completed && team.members.length > 1 && (
            <WeeklyQuestion vision={vision} canEdit={canEdit} />
          )}
          {(!team || isMember) && (
            <Begun shown={isMember}>
              <WeekNotes
                visionId={id}
                uid={uid}
                nameOf={nameOf}
                completed={completed}
                overall={overall}
                tellsAll={canEdit && !completed && isSure && load.fresh}
              />
              <ActivityFeed visionId={id} uid={uid} nameOf={nameIn} />
            </Begun>
          )}
          {team && <Members team={team} uid={uid} />}
          {team && canEdit && !completed && (
            <InvitePanel visionId={id} visionTitle={title} uid={uid} members={team.members} />
          )}
          {team && <WaysOut team={team} uid={uid} />}
        </>
      }
    />
  )
}

/** What loads its own data begins with the page, still unseen. */
const Begun = ({ shown, children }: { shown: boolean; children: ReactNode }) => (
  <View style={!shown && styles.unseen}>{children}</View>
)

const styles = StyleSheet.create({
  about: { gap: 8 },
  unseen: { display: 'none' },
})
