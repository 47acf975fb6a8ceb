import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { can, type StaffMember, useStaff } from '@/features/safety/my-staff'
import { Card, CardHead, PageHeader, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { go, goBack, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'

type Props = {
  title: string
  eyebrow?: string
  /** Where the back button leads when there is nothing to go back to. */
  back?: string
  /** What the role must allow. */
  permission?: string
  /** The page for those who may see it: its loads begin only then. */
  children: (staff: StaffMember) => ReactNode
}

/** Who comes to a page of the staff: whoever isn't, or hasn't passed the second step, learns only that. */
export function StaffPage({ title, eyebrow, back = '/admin', permission, children }: Props) {
  const load = useStaff()
  const staff = load.data?.state === 'ready' ? load.data.value : null
  const header = <PageHeader title={title} eyebrow={eyebrow} onBack={() => goBack(back)} />
  if (staff?.accepted && !staff.needsMfa && (!permission || can(staff, permission))) return children(staff)
  return (
    <Page header={header} load={load as ComponentProps<typeof Page>['load']} failed="Couldn't load your role">
      {load.data?.state === 'ready' &&
        (staff?.accepted && staff.needsMfa ? (
          <SecondStepCard />
        ) : staff?.accepted ? (
          <Card>
            <Soft text="Your role can't do this." />
          </Card>
        ) : (
          <>
            <EmptyState
              icon="lock-closed-outline"
              title="Not authorized"
              subtitle="This area is reserved for the people who look after Wendlow."
            />
            <PrintedButton label="Go back" style={styles.leave} onPress={() => goBack('/')} />
          </>
        ))}
    </Page>
  )
}

/** Staff tools need the second step of signing in. */
export function SecondStepCard() {
  return (
    <Card>
      <CardHead title="Turn on two-step sign in" />
      <Soft text="Staff tools need it. It takes a minute with an authenticator app." style={styles.line} />
      <QuietButton label="Set it up" icon="shield-checkmark-outline" onPress={() => go('/admin/security')} />
    </Card>
  )
}

const styles = StyleSheet.create({ leave: { alignSelf: 'center', marginTop: 18 }, line: { marginBottom: 12 } })
