import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { clearDraft } from '@/core/data/drafts'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { plainDigits } from '@/core/numbers'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { showDialog } from '@/platform/dialog'
import { openUrl } from '@/platform/links'
import { tap } from '@/ui/haptics'
import { KeptWords } from '@/ui/kept-words'
import { Card, PageHeader, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, go, goBack, Soft, useAction } from '@/ui/screen-kit'
import { NOT_READY } from '../book/not-ready'
import { noteKey, pageKey } from '../draft-keys'
import { birthdayText, type FriendPage, knownFor } from '../friend-rules'
import { deleteFriend, getFriend, setInMemory, setPutAway } from '../friends-store'
import { BirthdayReminder } from './birthday-reminder'
import { FriendNotes } from './friend-notes'
import { LinkedAccount } from './linked-account'

const NOT_CHANGED = "That didn't change. Try again."

/** One page of the Friends book. */
export default function FriendScreen() {
  const uid = useUserId()
  const { id = '' } = useParams<{ id?: string }>()
  const load = useLoad(uid && id && `friend:${uid}:${id}`, () => getFriend(id), ['friend_pages'], `friend-${id}`)
  const page = load.data?.state === 'ready' ? load.data.value : null
  const put = (part: Partial<FriendPage>) =>
    load.change((now) => withValue(now, (value) => value && { ...value, ...part }))

  return (
    <Page
      header={<PageHeader title={page?.name ?? 'Friends book'} onBack={() => goBack('/friends')} />}
      load={load}
      failed="Couldn't load this page"
      together
    >
      {page ? (
        <FriendPageCards key={page.id} uid={uid} page={page} put={put} />
      ) : (
        load.data && (
          <>
            <Card>
              <Soft text={load.data.state === 'missing' ? NOT_READY : 'This page is no longer in your book.'} />
            </Card>
            <KeptWords title="Your note" draft={noteKey(uid, id)} field="text" />
          </>
        )
      )}
    </Page>
  )
}

type Props = { uid: string; page: FriendPage; put: (part: Partial<FriendPage>) => void }

function FriendPageCards({ uid, page, put }: Props) {
  const look = useNotebook()
  const isAway = page.put_away_at !== null
  const birthday = birthdayText(page)
  const facts = [
    birthday && `Birthday: ${birthday}`,
    page.how_met && `How you met: ${page.how_met}`,
    knownFor(page),
  ].filter((fact) => fact !== null && fact !== '')
  return (
    <>
      <Soft text={`${page.in_memory ? 'In memory. ' : ''}Only you can see this page.`} style={styles.intro} />
      <Card>
        {!!page.nickname && (
          <Text style={face(look, 'medium', 15, { lineHeight: 21, marginBottom: 6, color: look.inkSoft })}>
            {page.nickname}
          </Text>
        )}
        {facts.length === 0 ? (
          <Soft text={`Add ${page.name}'s birthday or how you met, whenever you like.`} />
        ) : (
          facts.map((fact) => (
            <Text key={fact} style={face(look, 'regular', 15, { lineHeight: 22, marginBottom: 2 })}>
              {fact}
            </Text>
          ))
        )}
        <View style={styles.buttons}>
          <QuietButton label="Edit" icon="create-outline" onPress={() => go(`/friend-edit?id=${page.id}`)} />
          {!!page.phone && (
            <QuietButton
              label="Call"
              icon="call-outline"
              onPress={() => {
                tap()
                // A tablet that can't call leaves the number where it is.
                openUrl(`tel:${plainDigits(page.phone ?? '')}`).catch(() => {})
              }}
            />
          )}
        </View>
        {birthday && !page.in_memory && !isAway && <BirthdayReminder page={page} put={put} />}
        {!isAway && <LinkedAccount uid={uid} page={page} put={put} />}
      </Card>
      <FriendNotes uid={uid} page={page} />
      <Ending uid={uid} page={page} put={put} />
    </>
  )
}

function question(title: string, message: string, no: string, yes: string, onYes: () => void, destructive = false) {
  showDialog({
    title,
    message,
    buttons: [
      { text: no, style: 'cancel' },
      { text: yes, style: destructive ? 'destructive' : 'default', onPress: onYes },
    ],
  })
}

/** Takes the page out of the book, marks it, or deletes it. */
function Ending({ uid, page, put }: Props) {
  const action = useAction()
  const busy = action.busy !== null
  const isAway = page.put_away_at !== null
  const putAway = (on: boolean) =>
    void action.run('away', () => setPutAway(page.id, on), {
      failed: NOT_CHANGED,
      after: () => put({ put_away_at: on ? new Date().toISOString() : null }),
    })
  const remember = (on: boolean) =>
    void action.run('memory', () => setInMemory(page.id, on), {
      failed: NOT_CHANGED,
      after: () => put({ in_memory: on }),
    })
  const remove = () =>
    void action.run('delete', () => deleteFriend(page.id), {
      failed: "That didn't delete. Try again.",
      feel: 'tap',
      after: () => {
        for (const key of [noteKey, pageKey]) void clearDraft(key(uid, page.id))
      },
      leave: () => goBack('/friends'),
    })

  return (
    <View style={styles.ending}>
      <ErrorLine text={action.error} />
      <View style={styles.buttons}>
        <QuietButton
          label={isAway ? 'Bring back' : 'Put away'}
          disabled={busy}
          onPress={() =>
            isAway
              ? putAway(false)
              : question(
                  `Put ${page.name} away?`,
                  'This page leaves your book and its reminders stop. Notes stay, and you can bring it back.',
                  'Keep',
                  'Put away',
                  () => putAway(true),
                )
          }
        />
        <QuietButton
          label={page.in_memory ? 'Not in memory' : 'Mark as in memory'}
          disabled={busy}
          onPress={() =>
            page.in_memory
              ? remember(false)
              : question(
                  'Mark this page as in memory?',
                  `On the birthday your Day shows "Remembering ${page.name}". Nothing nudges you about this page.`,
                  'Not now',
                  'Mark as in memory',
                  () => remember(true),
                )
          }
        />
        <QuietButton
          label="Delete page"
          tone="danger"
          disabled={busy}
          onPress={() =>
            question(
              `Delete ${page.name}'s page?`,
              'Its notes are deleted for good. Your letters and messages are not touched.',
              'Keep it',
              'Delete page',
              remove,
              true,
            )
          }
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 12 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 12 },
  ending: { marginTop: 4 },
})
