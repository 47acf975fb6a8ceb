import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { can, type StaffMember } from '@/features/safety/my-staff'
import { Icon, type IconName } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { PressableScale } from '@/ui/motion/press'
import { Card, PageHeader, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, go, goBack, SearchField, SectionLabel, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { ChildSafetyLane } from '../child-safety/child-safety-lane'
import { StaffPage } from '../staff-page'
import { ControlsCard } from './controls-card'
import { Figures } from './figures'
import { MemberRow } from './member-row'
import { type Console, useConsole } from './use-console'
import { useMembers } from './use-members'

/** Where staff begin. Each sees what their role allows. */
export default function ConsoleScreen() {
  return (
    <StaffPage title="Admin" back="/">
      {(staff) => (can(staff, 'members.read') ? <FullConsole staff={staff} /> : <SmallConsole staff={staff} />)}
    </StaffPage>
  )
}

const header = <PageHeader title="Admin" onBack={() => goBack('/')} />

/** For moderators: what waits, and the controls. */
function SmallConsole({ staff }: { staff: StaffMember }) {
  const loads = useConsole(staff)
  return (
    <Page header={header} refreshing={loads.refreshing} onRefresh={loads.refresh}>
      <Panels staff={staff} queue={loads.queue} />
      <ControlsCard staff={staff} load={loads.config} />
    </Page>
  )
}

function FullConsole({ staff }: { staff: StaffMember }) {
  const [search, setSearch] = useState('')
  const members = useMembers(search)
  const loads = useConsole(staff)
  const stats = loads.stats.data?.state === 'ready' ? loads.stats.data.value : {}
  return (
    <ListPage
      header={header}
      load={members.load}
      refreshing={loads.refreshing || members.load.refreshing}
      onRefresh={() => Promise.all([loads.refresh(), members.load.refresh()])}
      failed="Couldn't load members"
      keyboardShouldPersistTaps="handled"
      data={members.people}
      renderItem={({ item }) => <MemberRow member={item} />}
      above={
        <>
          {loads.lane && (
            // What is preserved leaves the queue, and its author is restricted.
            <ChildSafetyLane {...loads.lane} onChanged={() => Promise.all([loads.reload(), members.load.reload()])} />
          )}
          <Panels staff={staff} queue={loads.queue} />
          <ControlsCard staff={staff} load={loads.config} />
          <Figures load={loads.stats} />
          <SectionLabel text="Users" right={stats.users?.toLocaleString()} />
          <SearchField value={search} onChangeText={setSearch} placeholder="Search name or @username" />
          {members.known && members.people.length === 0 && (
            <Soft text="No users match your search." style={styles.nobody} />
          )}
        </>
      }
      ListFooterComponent={
        <>
          <ErrorLine text={members.error} />
          {members.more && (
            <QuietButton label="More" loading={members.loadingMore} onPress={members.more} style={styles.more} />
          )}
        </>
      }
    />
  )
}

type Panel = { label: string; note: string; icon: IconName; href: string; permission: string; dot?: boolean }

function Panels({ staff, queue }: { staff: StaffMember; queue: Console['queue'] }) {
  const items = queue.data?.state === 'ready' ? queue.data.value : null
  const waiting = items === null ? ' ' : items.length === 0 ? 'Nothing waiting' : `${items.length} waiting`
  const panels: Panel[] = [
    {
      label: 'Queue',
      note: waiting,
      icon: 'file-tray-full-outline',
      href: '/admin/queue',
      permission: 'queue.review',
      dot: items?.some(({ isCrisis }) => isCrisis),
    },
    {
      label: 'Health',
      note: 'Plain numbers',
      icon: 'pulse-outline',
      href: '/admin/health',
      permission: 'members.read',
    },
    { label: 'Log', note: '90 days, read only', icon: 'list-outline', href: '/admin/log', permission: 'staff.log' },
    {
      label: 'Word lists',
      note: 'Crisis, harm, slurs, spam',
      icon: 'text-outline',
      href: '/admin/keywords',
      permission: 'safety.words',
    },
  ]
  return (
    <>
      {queue.failed && !items && <LoadError compact title="Couldn't load the safety queue" onRetry={queue.reload} />}
      <View style={styles.panels}>
        {panels
          .filter(({ permission }) => can(staff, permission))
          .map((panel) => (
            <PanelCard key={panel.label} {...panel} />
          ))}
      </View>
    </>
  )
}

function PanelCard({ label, note, icon, href, dot }: Panel) {
  const look = useNotebook()
  return (
    <PressableScale scaleTo={0.97} role="link" onPress={() => go(href)} style={styles.panel}>
      <Card style={[styles.fill, dot && { borderColor: look.danger }]}>
        <View style={styles.top}>
          <Icon name={icon} size={18} color={look.ink} />
          <Text style={face(look, 'bold', 15, { flex: 1, lineHeight: 21 })}>{label}</Text>
          {dot && (
            <View accessible aria-label="Crisis item waiting" style={[styles.dot, { backgroundColor: look.danger }]} />
          )}
        </View>
        <Text numberOfLines={1} style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
          {note}
        </Text>
      </Card>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  panels: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10 },
  panel: { flexGrow: 1, flexBasis: '45%' },
  fill: { flex: 1, paddingVertical: 12 },
  top: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 4 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  nobody: { marginTop: 12 },
  more: { alignSelf: 'center', marginTop: 12 },
})
