import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useNotebook } from '@/core/look/notebook'
import { hasPath } from '@/core/paths'
import { useSession } from '@/core/session/session'
import { FAITH_ENABLED } from '@/core/switches'
import { NotificationsSettings } from '@/features/accounts/settings/notifications/notification-settings'
import { HelplineSheet } from '@/features/moods/support/helpline-sheet'
import { useKeyboardHeight } from '@/ui/motion/keyboard'
import { Skeleton } from '@/ui/motion/press'
import { PageHeader, PrintedButton, QuietButton } from '@/ui/notebook-kit'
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
  const look = useNotebook()
  const insets = useSafeAreaInsets()
  const keyboard = useKeyboardHeight()
  const underKeyboard = useAnimatedStyle(() => ({ height: keyboard.get() }))
  const settings = useProfile(uid)
  const { profile } = settings

  return (
    <View style={[styles.page, { backgroundColor: look.page }]}>
      <PageHeader
        title="Settings"
        onBack={() => goBack('/')}
        right={
          <PrintedButton
            small
            label={settings.justSaved ? 'Saved' : 'Save'}
            loading={settings.saving}
            disabled={!settings.changed}
            onPress={settings.save}
            style={styles.save}
          />
        }
      />
      <ScrollView
        style={styles.page}
        contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + 28 }]}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
      >
        {profile ? (
          <Page uid={uid} email={user?.email ?? ''} settings={settings} profile={profile} />
        ) : settings.failed ? (
          <>
            <LoadError title="Couldn't load your profile" onRetry={settings.load} />
            <SignOut uid={uid} />
          </>
        ) : (
          <Placeholders />
        )}
      </ScrollView>
      <Animated.View style={underKeyboard} />
    </View>
  )
}

type PageProps = { uid: string; email: string; settings: ProfileSettings; profile: UserProfile }

function Page({ uid, email, settings, profile }: PageProps) {
  const [helping, setHelping] = useState(false)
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
        <ExportRow />
      </View>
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
  <View style={styles.placeholders}>
    <Skeleton height={210} radius={18} />
    <View style={styles.figures}>
      {['streak', 'longest', 'joined'].map((figure) => (
        <View key={figure} style={styles.page}>
          <Skeleton height={78} radius={18} />
        </View>
      ))}
    </View>
    <Skeleton height={230} radius={18} />
    <Skeleton height={150} radius={18} />
  </View>
)

const styles = StyleSheet.create({
  page: { flex: 1 },
  save: { alignSelf: 'center' },
  content: { paddingHorizontal: 18, paddingTop: 4 },
  button: { marginBottom: 14 },
  buttons: { gap: 10, marginTop: 10, marginBottom: 14 },
  placeholders: { gap: 14 },
  figures: { flexDirection: 'row', gap: 10 },
})
