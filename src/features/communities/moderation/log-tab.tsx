import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { PageBody } from '@/ui/page'
import { Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import type { Community } from '../types'
import { logWords } from './log-words'
import { loadLog } from './moderation-store'

/** What was done here in the last 90 days, and by whom. */
export function LogTab({ uid, community }: { uid: string; community: Community }) {
  const look = useNotebook()
  const now = useNow()
  const load = useLoad(`community log:${community.id}`, () => loadLog(community.id), ['community_posts', 'communities'])
  const lines = load.data?.state === 'ready' ? load.data.value : null
  return (
    <PageBody key="log" load={load} failed="Couldn't load the log">
      {lines?.length === 0 && (
        <EmptyState
          icon="reader-outline"
          title="No actions yet"
          subtitle="Every moderation action appears here for 90 days. Nobody can edit it."
        />
      )}
      {lines?.map((line) => (
        <View key={line.id} style={[styles.line, { borderBottomColor: look.line }]}>
          <Icon name="reader-outline" size={16} color={look.inkSoft} />
          <View style={styles.words}>
            <Text style={face(look, 'medium', 14.5, { lineHeight: 20 })}>{logWords(line, uid)}</Text>
            {!!line.reason && line.action !== 'settings' && <Soft size={13} text={line.reason} />}
          </View>
          <Soft size={13} text={ago(line.created_at, new Date(now))} />
        </View>
      ))}
    </PageBody>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: 10, paddingVertical: 12, borderBottomWidth: StyleSheet.hairlineWidth },
  words: { flex: 1, gap: 2 },
})
