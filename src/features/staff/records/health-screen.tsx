import { StyleSheet, View } from 'react-native'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead, PageHeader, Rule } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { StaffPage } from '../staff-page'

type Figure = { label: string; key?: string; unit?: string; before?: string }

const CARDS: { title: string; figures: Figure[] }[] = [
  {
    title: 'People',
    figures: [
      { label: 'Everyone', key: 'people_total' },
      { label: 'New this week', key: 'people_new_7d', before: 'people_new_prev_7d' },
      { label: 'Active this week', key: 'people_active_7d', before: 'people_active_prev_7d' },
      { label: 'Came back after day 1', key: 'returning_d1_pct', unit: '%' },
      { label: 'Came back after day 7', key: 'returning_d7_pct', unit: '%' },
    ],
  },
  {
    title: 'Care',
    figures: [
      { label: 'Community posts answered within a day', key: 'answered_24h_pct', unit: '%' },
      { label: 'Peer support posts answered within a day', key: 'support_answered_24h_pct', unit: '%' },
      { label: 'Community posts this week', key: 'community_posts_7d' },
      { label: 'Open communities', key: 'communities' },
    ],
  },
  {
    title: 'Safety',
    figures: [
      { label: 'Waiting in the queue', key: 'queue_open' },
      { label: 'Of which crisis', key: 'queue_crisis' },
      { label: 'Held posts waiting', key: 'held_waiting' },
      { label: 'Time to act, middle of the week', key: 'median_hours_to_action', unit: ' h' },
      { label: 'Time to act on crisis', key: 'median_hours_crisis', unit: ' h' },
      { label: 'Reports that were acted on', key: 'actioned_pct', unit: '%' },
      { label: 'Appeals that changed a decision (30 days)', key: 'appeals_overturned_30d' },
      { label: 'Paused or banned right now', key: 'restricted_now' },
    ],
  },
  {
    title: 'Plumbing',
    figures: [
      { label: 'Diary entries today', key: 'entries_today' },
      { label: 'Phones that can get pushes', key: 'push_tokens' },
      { label: 'Not seen in 30 days', key: 'push_tokens_stale_30d' },
      { label: 'Crash reports' },
    ],
  },
]

/** How Wendlow does, in plain numbers. */
export default function HealthScreen() {
  return (
    <StaffPage title="Health" eyebrow="Admin" permission="members.read">
      {() => <Figures />}
    </StaffPage>
  )
}

function Figures() {
  const look = useNotebook()
  const load = useLoad('staff-health', () => ask(backend.rpc('admin_health')))
  const figures = (load.data?.state === 'ready' ? load.data.value : null) as Record<string, unknown> | null
  const written = (key: string | undefined, unit = '') => {
    const value = key === undefined ? null : figures?.[key]
    return typeof value === 'number' ? `${value.toLocaleString()}${unit}` : '—'
  }
  return (
    <Page
      header={<PageHeader title="Health" eyebrow="Admin" onBack={() => goBack('/admin')} />}
      load={load}
      failed="Couldn't load the numbers"
    >
      <Soft text="Plain numbers, last week beside them" style={styles.intro} />
      {figures &&
        CARDS.map(({ title, figures: rows }) => (
          <Card key={title}>
            <CardHead title={title} />
            {rows.map(({ label, key, unit, before }, at) => (
              <View key={label} style={at === 0 && styles.first}>
                {at > 0 && <Rule />}
                <View style={styles.row}>
                  <Text style={face(look, 'regular', 14.5, { flex: 1, lineHeight: 21 })}>{label}</Text>
                  <Text style={face(look, 'bold', 15, { lineHeight: 21, fontVariant: ['tabular-nums'] })}>
                    {key ? written(key, unit) : 'Not connected'}
                  </Text>
                  {before && (
                    <Text style={face(look, 'regular', 12.5, { ...styles.before, color: look.inkSoft })}>
                      {`was ${written(before)}`}
                    </Text>
                  )}
                </View>
              </View>
            ))}
          </Card>
        ))}
      <Soft text="Never shown here on purpose: time in app and notification opens. They measure attention, not wellbeing." />
    </Page>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 12 },
  first: { marginTop: -7 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 36, paddingVertical: 7 },
  before: { minWidth: 56, textAlign: 'right', lineHeight: 18 },
})
