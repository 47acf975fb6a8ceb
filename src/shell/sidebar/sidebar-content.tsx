import { Fragment, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { capitals } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { HelplineSheet } from '@/features/moods/support/helpline-sheet'
import { useStaff } from '@/features/safety/my-staff'
import { tap } from '@/ui/haptics'
import { Skeleton } from '@/ui/motion/press'
import { go } from '@/ui/screen/navigation'
import { useTab } from '../tabs/use-tab'
import { NavRow, RowLine } from './nav-row'
import { ProfileHead } from './profile-head'
import { ADMIN, SETTINGS, type SidebarLink } from './sidebar-links'
import { shownSections } from './sidebar-rules'
import { StreakCard } from './streak-card'
import { usePins, useProfile, useRun, useShownLinks } from './use-sidebar-data'

type Props = { onNavigate: () => void; opens: number }

/** The menu of everything that is not a tab. */
export default function SidebarContent({ onNavigate, opens }: Props) {
  const palette = useTheme()
  const t = useT()
  const insets = useSafeAreaInsets()
  const userId = useUserId()
  const staff = useStaff(opens > 0).data
  const profile = useProfile(userId, opens)
  const run = useRun(userId, profile, opens)
  const isShown = useShownLinks(userId, opens)
  const { pins, toggle } = usePins()
  // A link or notification may open another tab below the sheet: it goes with its own.
  const tab = useTab()
  const [helpingAt, setHelpingAt] = useState<string | null>(null)

  const open = (href: string) => {
    tap()
    onNavigate()
    go(href)
  }

  const row = ({ text, line, icon, href }: SidebarLink, pinned?: boolean) => (
    <NavRow
      label={t(text)}
      sub={t(line ?? `${text}.sub`)}
      icon={icon}
      onPress={() => open(href)}
      pinned={pinned}
      onHold={pinned === undefined ? undefined : () => toggle(href)}
      holdLabel={t(pinned ? 'sidebar.unpin.action' : 'sidebar.pin.action')}
    />
  )

  const sections = isShown && shownSections(pins, isShown)
  return (
    <View style={styles.fill}>
      <ScrollView
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.list, { paddingTop: insets.top + 14 }]}
      >
        <ProfileHead profile={profile} opens={opens} onOpen={(username) => open(`/u/${username}`)} />
        <StreakCard run={run} opens={opens} />
        {!sections && <WaitingRows />}
        {sections?.map(({ text, links, pinned }) => (
          <Section key={text} title={t(text)}>
            {links.map((link, place) => (
              <Fragment key={link.href}>
                {place > 0 && <RowLine />}
                {row(link, pinned)}
              </Fragment>
            ))}
          </Section>
        ))}
        {pins.length === 0 && !!sections?.length && (
          <Text style={[styles.hint, { color: palette.inkMid }]}>{t('sidebar.pin.hint')}</Text>
        )}
        {staff?.state === 'ready' && staff.value?.accepted && hasPath(ADMIN.href) && (
          <Section title={t(staff.value.role === 'owner' ? 'sidebar.section.founder' : 'sidebar.section.staff')}>
            {row(ADMIN)}
          </Section>
        )}
      </ScrollView>
      <View style={{ borderTopWidth: 1, borderTopColor: palette.border, paddingBottom: insets.bottom }}>
        <NavRow
          label={t('sidebar.help')}
          sub={t('sidebar.help.sub')}
          icon="help-buoy-outline"
          onPress={() => {
            tap()
            setHelpingAt(tab)
          }}
        />
        {hasPath(SETTINGS.href) && (
          <>
            <RowLine />
            {row(SETTINGS)}
          </>
        )}
      </View>
      <HelplineSheet visible={helpingAt === tab} onClose={() => setHelpingAt(null)} />
    </View>
  )
}

/** For whoever opens the menu before anything is known of its rows. */
const WaitingRows = () => (
  <View style={styles.waiting}>
    {[0, 1, 2, 3, 4, 5].map((row) => (
      <Skeleton key={row} height={36} radius={11} />
    ))}
  </View>
)

function Section({ title, children }: { title: string; children: React.ReactNode }) {
  const { inkFaint } = useTheme()
  return (
    <View style={styles.section}>
      <Text role="heading" aria-level={2} style={[styles.heading, { color: inkFaint }]}>
        {title}
      </Text>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  list: { paddingBottom: 18 },
  section: { marginTop: 18 },
  heading: {
    marginHorizontal: 18,
    marginBottom: 4,
    fontSize: 11,
    lineHeight: 15,
    fontWeight: '600',
    letterSpacing: 1.2,
    textTransform: capitals,
  },
  waiting: { gap: 22, marginTop: 42, marginHorizontal: 18 },
  hint: { marginTop: 16, marginHorizontal: 18, fontSize: 12, lineHeight: 16 },
})
