import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { hasPath } from '@/core/paths'
import { useSession } from '@/core/session/session'
import { FAITH_ENABLED } from '@/core/switches'
import { NotificationsSettings } from '@/features/accounts/settings/notifications/notification-settings'
import { HelplineSheet } from '@/features/moods/support/helpline-sheet'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { PageHeader, PrintedButton, QuietButton, SkeletonCard } from '@/ui/notebook-kit'
import { SavedCopyNote } from '@/ui/offline-notices'
import { Page } from '@/ui/page'
import { go, goBack } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { DeleteAccount } from '../deletion/delete-account-row'
import { ExportRow } from '../export/export-row'
import type { UserProfile } from '../profile-store'
import { BlockedCard } from './blocked-card'
import { BuildInfo } from './build-lines'
import { DayPageSettings } from './day-page-settings'
import { LegalLinks } from './legal-links'
import { LookCard } from './look-card'
import { MoreSettings } from './more-settings'
import { PrivacyCard } from './privacy-card'
import { ProfilePart } from './profile-part'
import { SignOut } from './sign-out'
import { type ProfileSettings, useProfile } from './use-profile'

/** Everything that a person can set about themselves and this phone, on one page. */
export function Settings() {
  const user = useSession().session?.user
  const uid = user?.id ?? ''
  const settings = useProfile(uid)
  const { profile } = settings

  return (
    <Page
      header={
        <PageHeader
          title="Settings"
          onBack={() => goBack('/')}
          right={
            <PrintedButton
              small
              label={settings.justSaved ? 'Saved' : 'Save'}
              loading={settings.saving.busy !== null}
              disabled={!settings.changed}
              onPress={settings.save}
              style={styles.save}
            />
          }
        />
      }
    >
      {profile ? (
        <>
          {settings.savedAt && <SavedCopyNote savedAt={settings.savedAt} onRetry={settings.load} style={styles.kept} />}
          <Parts uid={uid} email={user?.email ?? ''} settings={settings} profile={profile} />
        </>
      ) : settings.failed ? (
        <>
          <LoadError title="Couldn't load your profile" onRetry={settings.load} />
          <SignOut uid={uid} />
        </>
      ) : (
        <Placeholders />
      )}
    </Page>
  )
}

type Props = { uid: string; email: string; settings: ProfileSettings; profile: UserProfile }

function Parts({ uid, email, settings, profile }: Props) {
  const [helping, setHelping] = useState(false)
  const [reporting, setReporting] = useState(false)
  const reportable = useReportTargets()
  return (
    <>
      <ProfilePart settings={settings} profile={profile} email={email} />
      <LookCard />
      <PrivacyCard uid={uid} settings={settings} profile={profile} />
      <DayPageSettings uid={uid} />
      {FAITH_ENABLED && hasPath('/faith') && (
        <QuietButton label="Ramadan and prayer" onPress={() => go('/faith')} style={styles.button} />
      )}
      <NotificationsSettings />
      <BlockedCard uid={uid} />
      <LegalLinks />
      <View style={styles.buttons}>
        <QuietButton label="Get help now" icon="heart-outline" onPress={() => setHelping(true)} />
        {/* Its room: nothing below it moves when the server has answered. */}
        {!reportable && <View style={styles.concern} />}
        {reportable?.has('concern') && (
          <QuietButton label="Report a safety concern" icon="flag-outline" onPress={() => setReporting(true)} />
        )}
        <ExportRow />
      </View>
      <ReportButton targetType="concern" open={reporting} onDone={() => setReporting(false)} />
      <HelplineSheet visible={helping} onClose={() => setHelping(false)} />
      <MoreSettings uid={uid} />
      <SignOut uid={uid} />
      <View style={styles.buttons}>
        <DeleteAccount />
        <QuietButton label="Licences and credits" onPress={() => go('/licences')} />
      </View>
      <BuildInfo />
    </>
  )
}

const Placeholders = () => (
  <>
    <SkeletonCard height={210} />
    <View style={styles.figures}>
      {['streak', 'longest', 'joined'].map((figure) => (
        <View key={figure} style={styles.figure}>
          <SkeletonCard height={78} />
        </View>
      ))}
    </View>
    <SkeletonCard height={230} />
    <SkeletonCard height={150} />
  </>
)

const styles = StyleSheet.create({
  save: { alignSelf: 'center' },
  kept: { marginBottom: 14 },
  button: { marginBottom: 14 },
  buttons: { gap: 10, marginTop: 10, marginBottom: 14 },
  concern: { height: 40 },
  figures: { flexDirection: 'row', gap: 10 },
  figure: { flex: 1 },
})
