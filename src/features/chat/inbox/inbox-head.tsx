import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { NotificationBell } from '@/features/notifications/inbox/notification-bell'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { HeaderAction } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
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
    <Row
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
  <Row
    icon="chevron-back"
    label="Archived chats. Back to all chats"
    title="Archived chats"
    words="Each one comes back by itself when a new message arrives."
    onPress={onBack}
  />
)

export const ArchiveRow = ({ count, onOpen }: { count: number; onOpen: () => void }) => (
  <Row icon="archive-outline" label={`Archived chats, ${count}`} title={`Archived (${count})`} leads onPress={onOpen} />
)

type RowProps = {
  icon: IconName
  /** What a screen reader says. */
  label: string
  title: string
  tag?: string
  words?: string
  leads?: boolean
  onPress: () => void
}

function Row({ icon, label, title, tag, words, leads = false, onPress }: RowProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: look.raised }]}
    >
      <View style={[styles.icon, { backgroundColor: look.sheet, borderColor: look.line }]}>
        <Icon name={icon} size={20} color={look.amberText} />
      </View>
      <View style={styles.words}>
        <View style={styles.title}>
          <Text style={face(look, 'semibold', 15.5, { lineHeight: 21 })}>{title}</Text>
          {tag && (
            <Text
              style={[face(look, 'bold', 10, { color: look.inkSoft }), styles.tag, { borderColor: look.lineStrong }]}
            >
              {tag}
            </Text>
          )}
        </View>
        {words && <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>{words}</Text>}
      </View>
      {leads && <Icon name="chevron-forward" size={18} color={look.inkFaint} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  head: { marginBottom: 10 },
  row: {
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginHorizontal: -10,
    paddingHorizontal: 10,
    paddingVertical: 7,
    borderRadius: 14,
  },
  // As wide as the pictures in the rows below.
  icon: { width: 54, height: 40, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 14 },
  words: { flex: 1, minWidth: 0 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  tag: { paddingHorizontal: 5, paddingVertical: 1, borderWidth: 1, borderRadius: 5, letterSpacing: 0.4 },
})
