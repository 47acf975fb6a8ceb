import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { Tag } from '@/ui/theme-kit'
import { LEFT_TO, REASON_WORDS, STAFF_REFUSALS, TARGET_WORDS, textOf, UNSURE, wordOf } from '../staff-words'
import { type KeptRecord, noteReport } from './child-safety-store'

const dayOf = (at: string | null | undefined) => (at ? dateWords(createdDay(at), 'dateAndYear') : '')

function filesLine({ media, copies }: KeptRecord): string {
  const files = media.length === 1 ? '1 file' : `${media.length} files`
  if (media.length === 0) return 'No files.'
  return copies >= media.length
    ? `${files}, copied to the kept folder.`
    : `${files}, ${copies} copied. Copy the rest on the web admin, Child safety page.`
}

/** A record that is kept for the tipline. */
export function KeptCard({ record, onChanged }: { record: KeptRecord; onChanged: () => Promise<unknown> }) {
  const look = useNotebook()
  const action = useAction()
  const [number, setNumber] = useState('')
  const { author } = record
  const line = face(look, 'regular', 14.5, { lineHeight: 21 })
  const label = [kicker(look), styles.label]
  const name = [author?.display_name, author?.username && `@${author.username}`].filter(Boolean).join('  ')
  return (
    <Card>
      <View style={styles.tags}>
        <Tag label={TARGET_WORDS[record.target_type] ?? 'Item'} />
        {record.filed_at ? <Tag icon="checkmark" label="Reported to NCMEC" /> : <Tag tone="danger" label="To report" />}
        <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
          {`Kept until ${dayOf(record.keep_until)}`}
        </Text>
      </View>
      {record.author_id && (
        <>
          <Text style={label}>The account</Text>
          <Text selectable style={line}>
            {name || 'Account deleted'}
          </Text>
          <Text selectable style={line}>{`Account id ${record.author_id}`}</Text>
          {author?.email && <Text selectable style={line}>{`Email ${author.email}`}</Text>}
          {author?.joined && <Text style={line}>{`Joined ${dayOf(author.joined)}`}</Text>}
        </>
      )}
      <Text style={label}>What it said</Text>
      <Text selectable numberOfLines={8} style={line}>
        {textOf(record.target_type, record.content) || 'No words, only files.'}
      </Text>
      <Text style={[line, styles.label]}>{filesLine(record)}</Text>
      <Text style={label}>Reports</Text>
      {record.reports.map((report) => (
        <View key={report.id}>
          <Text style={line}>
            {[
              Object.hasOwn(REASON_WORDS, report.reason) ? wordOf(REASON_WORDS, report.reason) : 'Report',
              dayOf(report.created_at),
              report.reporter ? `@${report.reporter}` : 'a deleted account',
            ].join(' · ')}
          </Text>
          {!!report.details && (
            <Text selectable style={line}>
              {`“${report.details}”`}
            </Text>
          )}
        </View>
      ))}
      {record.filed_at ? (
        <Text style={[line, styles.label]}>
          {`CyberTipline report ${record.cybertip_report}, ${dayOf(record.filed_at)}`}
        </Text>
      ) : record.left_to ? (
        <Soft text={wordOf(LEFT_TO, record.left_to)} style={styles.label} />
      ) : (
        <View style={styles.number}>
          <TextBox
            aria-label="CyberTipline report number"
            placeholder="CyberTipline report number"
            autoCapitalize="none"
            autoCorrect={false}
            maxLength={60}
            value={number}
            editable={action.busy === null}
            onChangeText={setNumber}
            style={styles.fill}
          />
          <PrintedButton
            small
            label="Save"
            loading={action.busy !== null}
            disabled={number.trim().length < 3}
            onPress={() =>
              void action.run('number', () => noteReport(record.id, number), {
                failed: {
                  ...STAFF_REFUSALS,
                  'child_safety:bad_number': 'Check the report number: 3 to 60 characters.',
                  'child_safety:not_found': "That record wasn't found.",
                  offline: UNSURE,
                  otherwise: "That didn't go through. Nothing changed. Try again.",
                },
                after: onChanged,
              })
            }
          />
        </View>
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  tags: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6 },
  label: { marginTop: 10, marginBottom: 2 },
  number: { flexDirection: 'row', alignItems: 'center', gap: 10, marginTop: 12 },
  fill: { flex: 1 },
})
