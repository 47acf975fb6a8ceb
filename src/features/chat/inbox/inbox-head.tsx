import { StyleSheet } from 'react-native'
import { NotificationBell } from '@/features/notifications/inbox/notification-bell'
import { EntryRow } from '@/ui/chat/entry-row'
import { HeaderAction } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { TabTitle } from '@/ui/tab-title'

export const InboxTitle = ({ uid, onNew }: { uid: string; onNew: () => void }) => (
  <TabTitle title="Chats" style={styles.head}>
    <NotificationBell uid={uid} />
    <HeaderAction icon="create-outline" label="New chat" showLabel="New" onPress={onNew} />
  </TabTitle>
)

/** Leads to where one logs by writing. */
export function LogbookRow() {
  const open = opening('/logbook')
  if (!open) return null
  return (
    <EntryRow
      icon="flash-outline"
      label="Log by typing, your logging bot"
      title="Log by typing"
      tag="BOT"
      words="“spent 500 on lunch”, “ran 5k”. Saved only when you tap Save."
      onPress={open}
    />
  )
}

export const ArchiveHead = ({ onBack }: { onBack: () => void }) => (
  <EntryRow
    icon="chevron-back"
    label="Archived chats. Back to all chats"
    title="Archived chats"
    words="Each one comes back by itself when a new message arrives."
    onPress={onBack}
  />
)

export const ArchiveRow = ({ count, onOpen }: { count: number; onOpen: () => void }) => (
  <EntryRow
    icon="archive-outline"
    label={`Archived chats, ${count}`}
    title={`Archived (${count})`}
    leads
    onPress={onOpen}
  />
)

const styles = StyleSheet.create({ head: { marginBottom: 10 } })
