/*
 * Shows staff one member's account: profile, safety record, journal entries, habits, circles and
 * thoughts. The screen takes the id from the route and lets `StaffPage` supply the staff member
 * for the "members.read" permission. One load brings the profile and the lists at the bottom,
 * while the safety section and the entries each have a load of their own, so either can fail
 * without taking the page down. Entries are fetched only when their section is opened, because
 * that look is logged.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { htmlToPreview } from '@/core/day/diary-text'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import type { StaffMember } from '@/features/safety/my-staff'
import { Avatar } from '@/ui/avatar'
import { Icon } from '@/ui/icon'
import { Card, PageHeader, Rule, StatRow, StatTile } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, SectionLabel, Soft } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { Tag } from '@/ui/theme-kit'
import { StaffPage } from '../staff-page'
import { STAFF_REFUSALS } from '../staff-words'
import { loadEntries, loadMember, type MemberProfile } from './member-store'
import { SafetySection } from './safety-section'

/** A member, for staff who decide about them. */
export default function MemberScreen() {
  const { userId = '' } = useParams<{ userId?: string }>()
  // The key remounts the page when the id changes, so no state passes from one member to the next.
  // Without it, an entries list left open would at once load, and log, the next member's entries.
  return (
    <StaffPage title="User" permission="members.read">
      {(staff) => <MemberPage key={userId} staff={staff} id={userId} />}
    </StaffPage>
  )
}

/**
 * For timestamps, which must first be turned into a day. An entry's `date` goes to `dateWords`
 * directly.
 */
const dayOf = (at: string) => dateWords(createdDay(at), 'dateAndYear')

/**
 * Staff who open their own account get no entries section, and `isSelf` keeps the decisions out of
 * the safety section.
 */
function MemberPage({ staff, id }: { staff: StaffMember; id: string }) {
  const look = useNotebook()
  const uid = useUserId()
  // An id that `isId` rejects costs no request: `loadMember` answers it as ready with null, just
  // as for an account without a profile.
  const load = useLoad(id && `staff-member:${id}`, () => loadMember(id))
  // Null means either "not ready" or "ready, but no profile". The empty state below therefore
  // checks the answer's state as well, or it would also appear while the page is loading.
  const member = load.data?.state === 'ready' ? load.data.value : null
  const name = member?.profile.display_name || (member && `@${member.profile.username}`) || 'User'
  return (
    <Page
      header={<PageHeader title={name} eyebrow="Admin" onBack={() => goBack('/admin')} />}
      load={load}
      failed="Couldn't load this account"
    >
      {load.data?.state === 'ready' && !member && (
        <EmptyState
          icon="person-outline"
          title="User not visible"
          subtitle="No profile came back for this account. Pull down to try again."
        />
      )}
      {member && (
        <>
          <Head profile={member.profile} />
          <SectionLabel text="Safety" />
          <SafetySection staff={staff} userId={id} isSelf={id === uid} />
          {id !== uid && <Entries id={id} />}
          <More member={member} />
          <View style={styles.foot}>
            <Icon name="eye-outline" size={16} color={look.inkSoft} />
            <Soft
              text="Read only. Nothing here can delete anything, and opening private entries is logged."
              style={styles.fill}
            />
          </View>
        </>
      )}
    </Page>
  )
}

function Head({ profile }: { profile: MemberProfile['profile'] }) {
  const look = useNotebook()
  const { streak_days: streak, display_name, username } = profile
  // Compared with '' below, so a bio whose markup holds no words leaves no blank line in the card.
  const bio = htmlToPreview(profile.bio)
  // The tile shows the date without its year and takes the first four characters as the year
  // beneath it, which relies on the day string starting with the year: "2024-03-09" gives "2024".
  const joined = createdDay(profile.created_at)
  return (
    <>
      <Card style={styles.head}>
        <Avatar url={profile.avatar_url} mark={profile.avatar_mark} name={display_name || username} size={72} />
        <View style={styles.row}>
          <Text numberOfLines={1} style={face(look, 'bold', 19, { lineHeight: 25, flexShrink: 1 })}>
            {display_name || username}
          </Text>
          {profile.is_private && <Icon name="lock-closed-outline" size={15} color={look.inkSoft} />}
        </View>
        <Soft text={`@${username}`} />
        {bio !== '' && <Text style={face(look, 'regular', 14.5, { lineHeight: 21, textAlign: 'center' })}>{bio}</Text>}
      </Card>
      <StatRow>
        <StatTile label="Streak" value={streak} sub={streak === 1 ? 'day' : 'days'} />
        <StatTile label="Best" value={profile.longest_streak} sub="days" />
        <StatTile label="Joined" value={dateWords(joined, 'date')} sub={joined.slice(0, 4)} />
      </StatRow>
    </>
  )
}

/** Their pages, once somebody needs them: each opening is written down. */
function Entries({ id }: { id: string }) {
  const look = useNotebook()
  // Starts closed, so visiting the page alone doesn't read the entries.
  const [isOpen, setOpen] = useState(false)
  // The null key holds the load back while the section is closed. Passing the real key regardless
  // would read and log private pages that nobody asked to see.
  const load = useLoad(isOpen ? `staff-entries:${id}` : null, () => loadEntries(id))
  // Null can mean loading, failed or refused. The lines below tell them apart: `load.failed`
  // offers a retry, a ready answer with null shows the refusal, and an empty array says that there
  // are no entries. `loadEntries` turns "staff:not_allowed" into that ready null, so a refusal
  // offers no retry.
  const entries = load.data?.state === 'ready' ? load.data.value : null
  return (
    <>
      <SectionLabel
        text="Journal entries"
        right={entries ? String(entries.length) : undefined}
        open={isOpen}
        onPress={() => setOpen(!isOpen)}
      />
      <Soft
        text="All entries, including private ones. Each time this list is opened it is written to the log."
        style={styles.note}
      />
      {isOpen && load.failed && <LoadError compact title="Couldn't load their entries" onRetry={load.reload} />}
      {isOpen && load.data?.state === 'ready' && !entries && (
        <Soft text={STAFF_REFUSALS['staff:not_allowed']} style={styles.note} />
      )}
      {isOpen && entries?.length === 0 && <Soft text="No entries visible." style={styles.note} />}
      {isOpen &&
        entries?.map((entry) => (
          <Card key={entry.id}>
            <View style={styles.row}>
              <Text style={face(look, 'semibold', 14.5, { flex: 1, lineHeight: 20 })}>
                {dateWords(entry.date, 'dateAndYear')}
              </Text>
              <Tag label={entry.is_published ? 'shared' : 'private'} />
            </View>
            <Text numberOfLines={3} style={face(look, 'regular', 14.5, { lineHeight: 21 })}>
              {htmlToPreview(entry.opening) || 'No words this day.'}
            </Text>
          </Card>
        ))}
    </>
  )
}

/**
 * Draws the rest of the profile answer without a load of its own. The number beside "Thoughts" is
 * the separate `thought_count`, not the length of the list, so it can be higher than the number of
 * cards.
 */
function More({ member }: { member: MemberProfile }) {
  const look = useNotebook()
  // A thought is tagged only if `is_public` was sent. "removed" then wins over the other two
  // labels: a removed public thought reads "removed", not "public".
  const { habits, circles, thoughts } = member
  // Takes up the free width, which pushes the faint text after it to the right edge.
  const line = face(look, 'regular', 14.5, { flex: 1, lineHeight: 21 })
  const faint = face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })
  return (
    <>
      <SectionLabel text="Habits they made public" right={String(habits.length)} />
      <Card>
        {habits.length === 0 && <Soft text="No habits." />}
        {habits.map(({ id, name, frequency, archived_at }, at) => (
          <View key={id}>
            {at > 0 && <Rule />}
            <View style={styles.row}>
              <Icon name={archived_at ? 'archive-outline' : 'checkmark'} size={15} color={look.inkSoft} />
              <Text numberOfLines={1} style={[line, archived_at && styles.struck]}>
                {name}
              </Text>
              <Text style={faint}>{frequency.replace('_', ' ')}</Text>
            </View>
          </View>
        ))}
      </Card>
      <SectionLabel text="Circles" right={String(circles.length)} />
      <Card>
        {circles.length === 0 && <Soft text="Not in any circles." />}
        {circles.map(({ circle_id, name, joined_at }, at) => (
          <View key={circle_id}>
            {at > 0 && <Rule />}
            <View style={styles.row}>
              <Text numberOfLines={1} style={line}>
                {name || 'Untitled circle'}
              </Text>
              <Text style={faint}>{dayOf(joined_at)}</Text>
            </View>
          </View>
        ))}
      </Card>
      <SectionLabel text="Thoughts" right={String(member.thought_count)} />
      <Soft text="Most recent shown." style={styles.note} />
      {thoughts.length === 0 && <Soft text="No thoughts." style={styles.note} />}
      {thoughts.map(({ id, content, is_public, removed, created_at }) => (
        <Card key={id}>
          <View style={styles.row}>
            <Text style={[faint, styles.fill]}>{dayOf(created_at)}</Text>
            {is_public !== undefined && <Tag label={removed ? 'removed' : is_public ? 'public' : 'private'} />}
          </View>
          <Text numberOfLines={4} style={face(look, 'regular', 14.5, { lineHeight: 21 })}>
            {content || '—'}
          </Text>
        </Card>
      ))}
    </>
  )
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  note: { marginBottom: 10 },
  struck: { textDecorationLine: 'line-through' },
  foot: { flexDirection: 'row', gap: 8, marginTop: 8 },
  fill: { flex: 1 },
})
