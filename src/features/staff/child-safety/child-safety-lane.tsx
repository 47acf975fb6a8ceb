import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { settings } from '@/core/settings'
import { openPage } from '@/platform/browser'
import { Card } from '@/ui/notebook-kit'
import { LinkText, SectionLabel, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { Console } from '../console/use-console'
import { CaseCard } from './case-card'
import { TIPLINE_STEPS } from './child-safety-store'
import { KeptCard } from './kept-card'

type Props = NonNullable<Console['lane']> & { onChanged: () => Promise<unknown> }

/** What was reported for a child's sake. No file is ever opened here. */
export function ChildSafetyLane({ cases, kept, onChanged }: Props) {
  const items = cases.data?.state === 'ready' ? cases.data.value : null
  const records = kept.data?.state === 'ready' ? kept.data.value : []
  const open = records.filter(({ filed_at }) => !filed_at)
  const filed = records.filter(({ filed_at }) => filed_at)
  // Nothing says that there is such a lane where it can't be read.
  if (cases.loading || cases.data?.state === 'missing') return null

  return (
    <View>
      <SectionLabel text="Child safety" />
      {cases.failed && <LoadError compact title="Couldn't load the child safety reports" onRetry={cases.reload} />}
      {items?.length === 0 && (
        <Card>
          <Soft text="No child safety reports waiting." />
        </Card>
      )}
      {items?.map((item) => (
        <CaseCard key={`${item.target_type}:${item.target_id}`} item={item} onChanged={onChanged} />
      ))}
      {kept.failed && <LoadError compact title="Couldn't load the kept records" onRetry={kept.reload} />}
      {open.length > 0 && <SectionLabel text="Kept, to report to NCMEC" />}
      {open.map((record) => (
        <KeptCard key={record.id} record={record} onChanged={onChanged} />
      ))}
      {filed.length > 0 && <SectionLabel text="Reported, last 90 days" />}
      {filed.map((record) => (
        <KeptCard key={record.id} record={record} onChanged={onChanged} />
      ))}
      <Steps isClear={items?.length === 0 && open.length === 0} />
    </View>
  )
}

/** The way to the tipline. It stays open while anything waits. */
function Steps({ isClear }: { isClear: boolean }) {
  const look = useNotebook()
  const [opened, setOpened] = useState(false)
  const shown = opened || !isClear
  return (
    <>
      <SectionLabel text="Reporting to NCMEC, step by step" open={shown} onPress={() => setOpened(!opened)} />
      {shown && (
        <Card>
          {TIPLINE_STEPS.map((step, at) => (
            <Text key={step} style={face(look, 'regular', 14.5, { lineHeight: 21, marginBottom: 8 })}>
              {`${at + 1}. ${step}`}
            </Text>
          ))}
          <LinkText
            label={`Open the CyberTipline: ${settings.tiplineUrl}`}
            onPress={() => openPage(settings.tiplineUrl).catch(() => {})}
          />
          <Soft text="Wendlow files nothing for you. These steps are a checklist." style={styles.last} />
        </Card>
      )}
    </>
  )
}

const styles = StyleSheet.create({ last: { marginTop: 8 } })
