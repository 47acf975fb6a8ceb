import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { dateWords, timeAgo } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { createdDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { HelplineSheet } from '@/features/moods/support/helpline-sheet'
import { can, type StaffMember } from '@/features/safety/my-staff'
import { ReasonSheet } from '@/features/safety/reason-sheet'
import { Card, CardHead, Chip, PageHeader, QuietButton, Rule } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ChipRow, ErrorLine, go, goBack, Soft, useAction } from '@/ui/screen-kit'
import { Notice, Tag } from '@/ui/theme-kit'
import { type Decision, decisionsOf, isAboutPerson, useDecision } from '../decisions'
import { StaffPage } from '../staff-page'
import { LEFT_TO, NOT_DONE, REASON_WORDS, STAFF_REFUSALS, TARGET_WORDS, textOf, UNSURE, wordOf } from '../staff-words'
import { answerAppeal, openItem, type ReviewItem } from './queue-store'

type Asked = { type: string; id: string; kind: string; appeal: string; crisis: string }

/** One item of the queue, with all that helps to decide. */
export default function ItemScreen() {
  const { type = '', id = '', kind = '', appeal = '', crisis = '' } = useParams<Partial<Asked>>()
  const title = type ? wordOf(TARGET_WORDS, type) : 'Item'
  return (
    <StaffPage title={title} eyebrow="Safety queue" back="/admin/queue" permission="queue.review">
      {(staff) => (
        <Item key={`${type}:${id}:${appeal}`} staff={staff} title={title} asked={{ type, id, kind, appeal, crisis }} />
      )}
    </StaffPage>
  )
}

/** Whether nobody waits for an answer any more. What is held may be so without a report, and older servers don't tell. */
function isDecided({ kind, appeal }: Asked, { held, reports, appeals }: ReviewItem) {
  if (kind === 'held') return held === false
  if (kind === 'appeal') return appeals.some(({ id, status }) => id === appeal && status !== 'open')
  return kind === 'report' && !reports.some(({ status }) => status === 'open')
}

function Item({ staff, title, asked }: { staff: StaffMember; title: string; asked: Asked }) {
  const uid = useUserId()
  const { type, id, kind, crisis } = asked
  const [said, setSaid] = useState<string | null>(null)
  const [helplines, setHelplines] = useState(false)
  const load = useLoad(type && id ? `staff-item:${uid}:${type}:${id}` : null, () =>
    openItem(type, id, kind === 'appeal' ? 'appeal' : 'review'),
  )
  const item = load.data?.state === 'ready' ? load.data.value : null
  // What was seen on an earlier visit doesn't tell whether it waits now.
  const decided = load.fresh && item && isDecided(asked, item)
  const done = said ?? (decided ? 'This was decided already.' : null)
  const isCrisis = crisis === '1' || item?.reports.some(({ reason }) => reason === 'self_harm')

  return (
    <Page
      header={<PageHeader title={title} eyebrow="Safety queue" onBack={() => goBack('/admin/queue')} />}
      load={load}
      failed="Couldn't open this"
    >
      {load.data?.state === 'ready' && !item && (
        <Card>
          <Soft text="This isn't yours to decide. Somebody else looks at it." />
        </Card>
      )}
      {item && (
        <>
          {isCrisis && (
            <Notice
              icon="heart-outline"
              text={`${
                kind === 'held'
                  ? 'Someone may be at risk. Their post had crisis words, so they were shown helplines when they posted.'
                  : 'A member is worried that this person may be at risk. Wendlow has not contacted them, and they have not been shown helplines.'
              } Keep supportive words up, and take down only details of methods. Wendlow is no crisis service: follow the written crisis policy once there is one.`}
              action="Helplines"
              onAction={() => setHelplines(true)}
            />
          )}
          {done && (
            <Card>
              {done !== STILL_WAITS && <CardHead title="Decided" />}
              <Soft text={done} style={styles.done} />
              <QuietButton label="Back to the queue" onPress={() => goBack('/admin/queue')} />
            </Card>
          )}
          {/* A worry that points at no item has words only in its report. */}
          {type !== 'concern' && <Content type={type} item={item} />}
          {type !== 'concern' && <Author staff={staff} item={item} />}
          <Told item={item} />
          {!done && load.fresh && <Decide staff={staff} asked={asked} item={item} onDone={setSaid} />}
          <HelplineSheet
            visible={helplines}
            onClose={() => setHelplines(false)}
            title="Helplines"
            intro="What the person was shown, by region."
          />
        </>
      )}
    </Page>
  )
}

function Content({ type, item }: { type: string; item: ReviewItem }) {
  const look = useNotebook()
  return (
    <Card>
      <CardHead title="Content" />
      {item.content === null ? (
        <Soft
          text={
            !item.state && !item.files
              ? 'Already gone. Dismiss closes the reports.'
              : type === 'entry' && !item.files
                ? "Its words stay private: whoever reported it couldn't read them just then. Go by what the reports say."
                : "No words, only a recording or picture. It doesn't open on a phone: go by what the reports say."
          }
        />
      ) : (
        <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
          {textOf(type, item.content)}
        </Text>
      )}
    </Card>
  )
}

function Author({ staff, item }: { staff: StaffMember; item: ReviewItem }) {
  const look = useNotebook()
  const { author_id: id, upheld } = item
  const earlier = upheld === 0 ? 'No earlier reports' : upheld === 1 ? '1 earlier report' : `${upheld} earlier reports`
  return (
    <Card>
      <CardHead title="Author" />
      {id ? (
        <>
          <Text style={face(look, 'semibold', 15.5, { lineHeight: 22 })}>
            {`${item.author_name ?? 'Account deleted'}${item.author_username ? `  @${item.author_username}` : ''}`}
          </Text>
          {item.author_joined && <Soft text={`Joined ${dateWords(createdDay(item.author_joined), 'fullDate')}`} />}
          <Soft text={`${earlier} upheld${item.restriction ? ` · currently ${item.restriction}` : ''}`} />
          {can(staff, 'members.read') && (
            <QuietButton label="Open their page" style={styles.open} onPress={() => go(`/admin/${id}`)} />
          )}
        </>
      ) : (
        <Soft text="Account deleted" />
      )}
    </Card>
  )
}

/** What others said about it, what its author answered, and what was decided about them before. */
function Told({ item }: { item: ReviewItem }) {
  const look = useNotebook()
  const now = new Date(useNow())
  const faint = face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })
  const body = face(look, 'regular', 14.5, { lineHeight: 21 })
  return (
    <>
      {item.reports.length > 0 && (
        <Card>
          <CardHead title="Reports" />
          {item.reports.map((report, at) => (
            <View key={report.id}>
              {at > 0 && <Rule />}
              <View style={[styles.tags, at === 0 && styles.first]}>
                <Tag
                  tone={report.reason === 'self_harm' ? 'danger' : 'plain'}
                  label={wordOf(REASON_WORDS, report.reason)}
                />
                {report.status !== 'open' && <Tag label={report.status} />}
                <Text style={faint}>{timeAgo(report.created_at, now)}</Text>
              </View>
              {!!report.details && <Text style={body}>{report.details}</Text>}
              <Text style={faint}>{`From ${report.reporter ?? 'a deleted account'}`}</Text>
            </View>
          ))}
        </Card>
      )}
      {item.appeals.length > 0 && (
        <Card>
          <CardHead title="Appeals" />
          {item.appeals.map((appeal, at) => (
            <View key={appeal.id}>
              {at > 0 && <Rule />}
              <Text style={body}>{appeal.body}</Text>
              <Text style={faint}>{`${appeal.status} · ${timeAgo(appeal.created_at, now)}`}</Text>
            </View>
          ))}
        </Card>
      )}
      {item.history.length > 0 && (
        <Card>
          <CardHead title="Their history" />
          {item.history.map(({ action, created_at, reason }) => (
            <Text key={`${created_at}${action}`} style={[faint, styles.past]}>
              {[action, timeAgo(created_at, now), reason].filter(Boolean).join(' · ')}
            </Text>
          ))}
        </Card>
      )}
    </>
  )
}

const STILL_WAITS = 'Done. The item itself still waits in the queue.'
const NO_REMOVING = ['user', 'circle', 'community', 'restriction', 'concern', 'entry']
const REMOVE: Decision = { action: 'remove', label: 'Remove', title: 'Why is it coming down?' }
const UNPUBLISH: Decision = { action: 'unpublish', label: 'Make private again', title: 'Why make it private?' }

type DecideProps = { staff: StaffMember; asked: Asked; item: ReviewItem; onDone: (text: string) => void }

function Decide({ staff, asked, item, onDone }: DecideProps) {
  const look = useNotebook()
  const { type, id, kind, appeal } = asked
  const decision = useDecision(type, id, (made, { handledBy }) =>
    onDone(handledBy ? `Already handled by ${handledBy}` : isAboutPerson(made) ? STILL_WAITS : 'Done'),
  )
  const { busy, choose, send } = decision
  /** Nobody contacts or warns them: all but an unfounded report is dealt with in the lane for it. */
  const isAboutChild =
    item.kept || item.reports.some(({ reason, status }) => reason === 'child_safety' && status === 'open')
  const turn = item.left_to ? wordOf(LEFT_TO, item.left_to) : item.preserved && STAFF_REFUSALS['staff:preserved']
  if (turn) {
    return (
      <Card>
        <CardHead title="Decide" />
        <Soft text={turn} />
      </Card>
    )
  }
  if (kind === 'appeal' && appeal) return <AnswerAppeal id={appeal} onDone={onDone} />
  return (
    <Card>
      <CardHead title="Decide" />
      <View style={styles.buttons}>
        <QuietButton
          label={kind === 'held' ? 'Approve' : 'Looks fine'}
          icon="checkmark"
          disabled={busy}
          onPress={() => void send({ action: kind === 'held' ? 'approve' : 'dismiss', label: '', title: '' })}
        />
        {!isAboutChild && !NO_REMOVING.includes(type) && (
          <QuietButton label="Remove" icon="close" tone="danger" disabled={busy} onPress={() => choose(REMOVE)} />
        )}
        {!isAboutChild && type === 'entry' && (
          <QuietButton
            label="Make private again"
            icon="lock-closed-outline"
            disabled={busy}
            onPress={() => choose(UNPUBLISH)}
          />
        )}
      </View>
      {isAboutChild && <Soft text="Everything else is in Child safety, on the first page." style={styles.open} />}
      {!isAboutChild && item.child_case && <Soft text={STAFF_REFUSALS['staff:child_case']} style={styles.open} />}
      {!isAboutChild && !item.child_case && item.author_id && (
        <>
          <Text style={[kicker(look), styles.label]}>The author</Text>
          <ChipRow>
            {decisionsOf(staff).map((one) => (
              <Chip key={one.label} label={one.label} disabled={busy} onPress={() => choose(one)} />
            ))}
          </ChipRow>
          <Soft
            text="A pause or ban stops only what reaches other people. Their journal and everything private keep working."
            style={styles.open}
          />
        </>
      )}
      <ErrorLine text={decision.error} />
      <ReasonSheet {...decision.sheet} />
    </Card>
  )
}

function AnswerAppeal({ id, onDone }: { id: string; onDone: (text: string) => void }) {
  const action = useAction()
  const answer = (overturn: boolean) => {
    let outcome = `Decision ${overturn ? 'changed' : 'kept'}. They have been told.`
    const write = async () => {
      const answer = await answerAppeal(id, overturn)
      if (answer.state !== 'ready') return answer
      const { handled_by, over } = answer.value
      if (handled_by) outcome = `Already handled by ${handled_by}`
      else if (over) outcome = 'That decision was changed already, so they were told nothing new.'
      return answer
    }
    void action.run(`${overturn}`, write, {
      failed: { ...STAFF_REFUSALS, offline: UNSURE, otherwise: NOT_DONE },
      after: () => onDone(outcome),
    })
  }
  return (
    <Card>
      <CardHead title="Decide" />
      <View style={styles.buttons}>
        <QuietButton
          label="Change the decision"
          saving={action.busy === 'true'}
          disabled={action.busy !== null}
          onPress={() => answer(true)}
        />
        <QuietButton
          label="Keep the decision"
          saving={action.busy === 'false'}
          disabled={action.busy !== null}
          onPress={() => answer(false)}
        />
      </View>
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  done: { marginBottom: 12 },
  open: { marginTop: 10, alignSelf: 'flex-start' },
  tags: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6, marginTop: 6, marginBottom: 6 },
  first: { marginTop: 0 },
  past: { marginBottom: 4 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  label: { marginTop: 16, marginBottom: 8 },
})
