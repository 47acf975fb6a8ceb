import { useRouter } from 'expo-router'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { useLoad } from '@/core/data/use-load'
import { useNotebook } from '@/core/look/notebook'
import { useSession } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { ButtonRow } from '@/ui/foot'
import { Card, CardHead, PageHeader, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, goBack, goToTab, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { circlePath } from '../circle-link'
import { FROM_LINK, joinByCode } from './codes-store'
import { cleanCode } from './invites'

const leave = () => goBack('/circles')

/** Where the link of an invitation leads. */
export default function JoinByLink() {
  const code = cleanCode(useParams<{ code?: string }>().code)
  const { session, loading } = useSession()
  const router = useRouter()
  return (
    <Page header={<PageHeader title="Join" eyebrow="Circles" onBack={leave} />}>
      {loading ? (
        <Waiting />
      ) : !session ? (
        <Invitation>
          <Soft text="Sign in, then open the link again." />
          <QuietButton label="Sign in" style={styles.way} onPress={() => router.replace('/login')} />
        </Invitation>
      ) : code ? (
        <Join key={code} uid={session.user.id} code={code} />
      ) : (
        <Invitation>
          <SheetTitle text="This link doesn't hold a circle code." />
          <Soft text="Ask for a new link, or type the code on Circles." />
          <QuietButton label="Go to Circles" style={styles.way} onPress={() => goToTab('/circles')} />
        </Invitation>
      )}
    </Page>
  )
}

const Invitation = ({ children }: { children: ReactNode }) => (
  <Card style={styles.card}>
    <CardHead title="Join a circle" />
    {children}
  </Card>
)

const Waiting = () => <ActivityIndicator color={useNotebook().amber} style={styles.waiting} />

/** The circle with this code, if the person is in it already. */
const circleOf = (uid: string, code: string) =>
  ask(
    backend
      .from('circle_members')
      .select('circle_id, circles!inner(name)')
      .eq('user_id', uid)
      .eq('circles.join_code', code)
      .maybeSingle(),
  )

function Join({ uid, code }: { uid: string; code: string }) {
  const action = useAction()
  const open = useOpenCircle()
  const [opening, setOpening] = useState(false)
  const check = useLoad(`join:${uid}:${code}`, () => circleOf(uid, code))
  const known = check.fresh && check.data?.state === 'ready' ? check.data.value : null

  // Who is in it already isn't asked to join.
  const openKnown = useEffectEvent(() => known && !opening && open(known.circle_id, known.circles?.name))
  const isKnown = known !== null
  useEffect(() => void (isKnown && openKnown()), [isKnown])

  const join = () => {
    let id = ''
    void action.run(
      'join',
      async () => {
        const joined = await joinByCode(code, FROM_LINK)
        if (joined.ok) {
          id = joined.id
          setOpening(true)
        }
        return joined
      },
      { leave: () => open(id) },
    )
  }

  if (check.failed && !check.fresh) {
    return <LoadError title="Couldn't load" subtitle="Check your connection and try again." onRetry={check.reload} />
  }
  if (!check.fresh || known || opening) return <Waiting />
  return (
    <Invitation>
      <SheetTitle text={`Join with code ${code}`} />
      <Soft text="Someone invited you. You see the circle once you are in." />
      <ErrorLine text={action.error} />
      <ButtonRow>
        <QuietButton label="Not now" disabled={action.busy !== null} onPress={leave} />
        <PrintedButton label="Join" icon="people" loading={action.busy !== null} onPress={join} />
      </ButtonRow>
    </Invitation>
  )
}

/** The circle takes this screen's place, and going back from it always leads into the app. */
function useOpenCircle() {
  const router = useRouter()
  return (id: string, name?: string) => {
    const path = circlePath(id, { name })
    if (router.canGoBack()) return router.replace(path)
    router.replace('/circles')
    router.push(path)
  }
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  way: { alignSelf: 'flex-start' },
  waiting: { marginTop: 48 },
})
