import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { KILL_SWITCHES } from '@/core/data/kill-switches'
import { useLoad } from '@/core/data/use-load'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { Chip, PageHeader } from '@/ui/notebook-kit'
import { ChipRow, goBack, Soft } from '@/ui/screen-kit'
import { CaughtUp } from '@/ui/theme-kit'
import { RAID } from '../console/console-store'
import { StaffPage } from '../staff-page'
import { TARGET_WORDS, wordOf } from '../staff-words'
import { type Log, type LogEntry, loadLog } from './log-store'

const FILTERS = [
  { label: 'All', keeps: () => true },
  { label: 'Actions', keeps: (entry: LogEntry) => !entry.isLook },
  { label: 'Looks at private content', keeps: (entry: LogEntry) => entry.isLook },
]

/** What staff did and looked at. */
export default function LogScreen() {
  return (
    <StaffPage title="Log" eyebrow="Admin" permission="staff.log">
      {() => <Entries />}
    </StaffPage>
  )
}

function Entries() {
  const uid = useUserId()
  const load = useLoad('staff-log', loadLog)
  const [filter, setFilter] = useState(FILTERS[0])
  const log = load.data?.state === 'ready' ? load.data.value : null
  const shown = log?.entries.filter((entry) => filter?.keeps(entry)) ?? []
  return (
    <ListPage
      header={<PageHeader title="Log" eyebrow="Admin" onBack={() => goBack('/admin')} />}
      load={load}
      failed="Couldn't load the log"
      data={shown}
      renderItem={({ item }) => <EntryRow entry={item} people={log?.people ?? new Map()} uid={uid} />}
      above={
        <>
          <Soft text="90 days, read only" style={styles.intro} />
          <ChipRow style={styles.intro}>
            {FILTERS.map((one) => (
              <Chip key={one.label} label={one.label} selected={one === filter} onPress={() => setFilter(one)} />
            ))}
          </ChipRow>
          {log && shown.length === 0 && <Soft text="Nothing here yet." />}
        </>
      }
      ListFooterComponent={shown.length > 0 ? <CaughtUp text="That's the last 90 days" /> : null}
    />
  )
}

const ACTIONS: Record<string, string> = { profile_view: 'Opened a profile' }
const TARGETS = { ...TARGET_WORDS, ...KILL_SWITCHES, [RAID]: 'Raid mode' }

function EntryRow({ entry, people, uid }: { entry: LogEntry; people: Log['people']; uid: string }) {
  const look = useNotebook()
  const now = new Date(useNow())
  const nameOf = (id: string | null) => {
    if (!id) return 'Someone'
    const person = people.get(id)
    return id === uid ? 'You' : person?.display_name || person?.username || 'a member'
  }
  const said = [
    nameOf(entry.actorId),
    wordOf(ACTIONS, entry.action),
    entry.targetType && wordOf(TARGETS, entry.targetType),
    entry.targetUserId && nameOf(entry.targetUserId),
  ]
  return (
    <View style={[styles.row, { borderBottomColor: look.line }]}>
      <Icon name={entry.isLook ? 'eye-outline' : 'reader-outline'} size={17} color={look.inkSoft} />
      <View style={styles.fill}>
        <Text style={face(look, 'regular', 14.5, { lineHeight: 21 })}>{said.filter(Boolean).join(' · ')}</Text>
        {!!entry.reason && <Soft text={entry.reason} />}
      </View>
      <Text style={face(look, 'regular', 12.5, { lineHeight: 21, color: look.inkSoft })}>{ago(entry.at, now)}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 12 },
  row: { flexDirection: 'row', gap: 10, paddingVertical: 10, borderBottomWidth: StyleSheet.hairlineWidth },
  fill: { flex: 1 },
})
