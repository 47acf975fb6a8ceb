import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { plainDigits } from '@/core/numbers'
import { useUserId } from '@/core/session/session'
import { endSession } from '@/features/accounts/forget-phone'
import { useStaff } from '@/features/safety/my-staff'
import { openUrl } from '@/platform/links'
import { AsWritten } from '@/platform/shared-page'
import { Card, CardHead, PageHeader, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, goBack, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { type Enrolment, isStale, loadSecondStep, passSecondStep, startSecondStep } from './second-step-store'

const WRONG = "That code didn't match. Codes change every 30 seconds, so try the newest one."
const STALE = 'This needs a fresh sign in. Afterwards, come back here from Admin in the menu.'

/** Sets up the second step of signing in, and asks for its code. */
export default function SecondStepScreen() {
  const uid = useUserId()
  const staff = useStaff()
  const load = useLoad(uid && `second-step:${uid}`, loadSecondStep, ['users'])
  const step = load.data?.state === 'ready' ? load.data.value : null
  const [enrolment, setEnrolment] = useState<Enrolment | null>(null)
  const [code, setCode] = useState('')
  const [said, setSaid] = useState<string | null>(null)
  const [stale, setStale] = useState(false)
  const action = useAction({ form: `second step ${uid}` })
  const isOutside = staff.data?.state === 'ready' && staff.data.value === null

  const start = () => {
    setSaid(null)
    const write = async () => {
      const made = await startSecondStep()
      setStale(isStale(made))
      if (made.state === 'ready') {
        setEnrolment(made.value)
        setCode('')
      }
      return made
    }
    const failed = { reauthentication_needed: STALE, otherwise: "Couldn't start two-step sign in. Try again." }
    void action.run('start', write, { failed, feel: 'tap' })
  }
  const check = (factorId: string) => {
    setSaid(null)
    void action.run('check', () => passSecondStep(factorId, code), {
      failed: {
        mfa_verification_failed: WRONG,
        offline: 'Check your connection and try again.',
        otherwise: "Couldn't check the code. Try again in a moment.",
      },
      after: async () => {
        await load.reload()
        setEnrolment(null)
        setCode('')
        setSaid('Two-step sign in is on for this session.')
      },
    })
  }

  const header = <PageHeader title="Two-step sign in" eyebrow="Staff" onBack={() => goBack('/admin')} />
  if (isOutside) {
    return (
      <Page header={header}>
        <EmptyState
          icon="shield-outline"
          title="For Wendlow staff"
          subtitle="This page sets up two-step sign in for the people who help keep Wendlow safe."
          action={{ label: 'Go back', onPress: () => goBack('/') }}
        />
      </Page>
    )
  }
  const first = step?.authenticators[0]
  const codeField = (factorId: string, button: string) => (
    <>
      <TextBox
        aria-label="6 digit code"
        placeholder="6 digit code"
        inputMode="numeric"
        autoComplete="one-time-code"
        maxLength={7}
        value={code}
        onChangeText={(text) => setCode(plainDigits(text).replace(/[^\d\s]/g, ''))}
        style={styles.code}
      />
      <PrintedButton
        wide
        label={button}
        loading={action.busy === 'check'}
        disabled={code.replace(/\s/g, '').length !== 6}
        onPress={() => check(factorId)}
      />
    </>
  )
  return (
    <Page header={header} load={load} failed="Couldn't load your sign in settings">
      <Soft text="Needed for every staff power. Your journal works the same either way." style={styles.intro} />
      {step && (
        <Card>
          {enrolment ? (
            <Enrolling enrolment={enrolment}>{codeField(enrolment.id, 'Turn on')}</Enrolling>
          ) : !first ? (
            <>
              <CardHead title="Not set up yet" />
              <Soft text="You'll need an authenticator app on this phone or another device." style={styles.intro} />
              <PrintedButton label="Set up two-step sign in" loading={action.busy === 'start'} onPress={start} />
            </>
          ) : step.passed ? (
            <>
              <CardHead title="On, and this session has passed it" />
              {step.authenticators.map(({ id, name }) => (
                <Soft key={id} text={name ?? 'Authenticator app'} />
              ))}
            </>
          ) : (
            <>
              <CardHead title="Enter a code to use staff tools" />
              <Soft text="From your authenticator app." style={styles.intro} />
              {codeField(first.id, 'Check code')}
            </>
          )}
        </Card>
      )}
      {said && <Soft text={said} />}
      <ErrorLine text={action.error} />
      {stale && <QuietButton label="Sign in again" icon="log-in-outline" onPress={() => void endSession('local')} />}
    </Page>
  )
}

function Enrolling({ enrolment, children }: { enrolment: Enrolment; children: React.ReactNode }) {
  const look = useNotebook()
  const [noApp, setNoApp] = useState(false)
  return (
    <>
      <CardHead title="Add an authenticator app" />
      <Soft text="Open Google Authenticator, Microsoft Authenticator or 1Password and add an account with this key, or tap Open in app. Then type the 6 digit code it shows." />
      <Text selectable style={face(look, 'semibold', 16, { ...styles.key, backgroundColor: look.raised })}>
        <AsWritten>{enrolment.key}</AsWritten>
      </Text>
      <Soft text="Press and hold the key to copy it." style={styles.intro} />
      <QuietButton
        label="Open in app"
        icon="open-outline"
        style={styles.open}
        onPress={() => {
          setNoApp(false)
          openUrl(enrolment.uri).catch(() => setNoApp(true))
        }}
      />
      <ErrorLine text={noApp ? 'No authenticator app opened. Copy the key into one instead.' : null} />
      {children}
    </>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 12 },
  key: { padding: 12, borderRadius: 12, lineHeight: 24, letterSpacing: 1, marginTop: 12, marginBottom: 8 },
  open: { alignSelf: 'flex-start', marginBottom: 12 },
  code: { marginBottom: 12 },
})
