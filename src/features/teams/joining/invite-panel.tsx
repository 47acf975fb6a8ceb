import { useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { finder } from '@/core/find-words'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { rise } from '@/ui/motion-kit'
import { Card, CardHead } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, SearchField, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import {
  loadCircleMates,
  loadInviteCode,
  loadVisionInvites,
  type PersonPick,
  type SentInvite,
  sendInvite,
} from '../joining-store'
import type { TeamMember } from '../team-rules'
import { JoinCode } from './join-code'
import { PersonRow } from './person-row'
import { usePeopleSearch } from './use-people-search'
import { WaitingInvites, withInvited } from './waiting-invites'

const MATES_AT_FIRST = 6
/** A username, and the sign before it. */
const LONGEST = 31

type Props = { visionId: string; visionTitle: string; uid: string; members: TeamMember[] }

/** For who leads a goal: invitations, and its code. */
export function InvitePanel({ visionId, visionTitle, uid, members }: Props) {
  const look = useNotebook()
  const [typed, setTyped] = useState('')
  const [allMates, setAllMates] = useState(false)
  const action = useAction()
  const inIt = new Set([uid, ...members.map(({ id }) => id)])

  const code = useLoad(
    `team-code:${visionId}`,
    () => loadInviteCode(visionId),
    // It ends when somebody is taken out.
    ['team_codes', 'team_members'],
    `team-code:${visionId}`,
  )
  const waiting = useLoad(
    `team-invites:${visionId}`,
    () => loadVisionInvites(visionId),
    ['team_vision_invites', 'team_members'],
    `team-invites:${visionId}`,
  )
  const known = useLoad(uid && `circle-mates:${uid}`, async () => (await loadCircleMates(uid)) ?? Promise.reject())
  const search = usePeopleSearch(typed, inIt)
  if (code.data?.state === 'missing') return null

  const invites = waiting.data?.state === 'ready' ? waiting.data.value : []
  const change = (update: (invites: SentInvite[]) => SentInvite[]) => waiting.change((now) => withValue(now, update))
  const loadAgain = () => Promise.all([waiting.reload(), code.reload()])

  const isFound = finder(search.text)
  const mates = (known.data ?? []).filter(({ id, name, username }) => !inIt.has(id) && isFound(name, username))

  const invite = ({ id, name, username }: PersonPick) =>
    void action.run(
      id,
      async () => {
        const sent = await sendInvite(visionId, id)
        if (sent === 'sent') return true
        if (sent === 'enough') return "That's enough invites for today. Try again tomorrow."
        return sent === 'refused'
          ? `That invite couldn't be sent. @${username} may already be in, or said no recently.`
          : "Couldn't send that invite. Check your connection and try again."
      },
      { after: () => change((now) => withInvited(now, { userId: id, name, username })) },
    )

  const rowOf = (person: PersonPick) => (
    <PersonRow
      key={person.id}
      person={person}
      invited={invites.some(({ userId }) => userId === person.id)}
      busy={action.busy === person.id}
      disabled={action.busy !== null}
      onInvite={() => invite(person)}
    />
  )
  return (
    <Animated.View entering={rise()}>
      <Card style={styles.card}>
        <CardHead title="Invite people" />
        <SearchField
          icon="at"
          value={typed}
          onChangeText={(text) => {
            action.say(null)
            setTyped(text.replace(/^@/, ''))
          }}
          busy={search.busy}
          clear="Clear username"
          placeholder="Their username"
          aria-label="Username to invite"
          maxLength={LONGEST}
        />
        {search.failed && <LoadError compact title="Couldn't search right now" onRetry={search.reload} />}
        {search.found?.length === 0 && <Soft text={`No one found for @${search.text}.`} />}
        {search.found?.map(rowOf)}
        {mates.length > 0 && (
          <Text role="heading" aria-level={3} style={[kicker(look), styles.head]}>
            People in your circles
          </Text>
        )}
        {mates.slice(0, allMates ? undefined : MATES_AT_FIRST).map(rowOf)}
        {!allMates && mates.length > MATES_AT_FIRST && (
          <LinkText label={`Show all ${mates.length}`} onPress={() => setAllMates(true)} />
        )}
        <ErrorLine text={action.error} />
        {waiting.failed && !waiting.savedAt && (
          <LoadError compact title="Couldn't load the invites" onRetry={loadAgain} />
        )}
        <WaitingInvites
          invites={invites}
          onTakenBack={(id) => change((now) => now.filter((other) => other.id !== id))}
        />
        <JoinCode visionId={visionId} title={visionTitle} load={code} onRetry={loadAgain} />
      </Card>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 }, head: { marginTop: 4 } })
