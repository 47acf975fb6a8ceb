import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { Answer } from '@/core/data/answer'
import { WEEKDAYS } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { FieldsShut } from '@/ui/fields-shut'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { DayChips, ErrorLine, OtherVersion, Soft, Stepper } from '@/ui/screen-kit'
import { Tag } from '@/ui/theme-kit'
import { type CardWords, type HostTemplate, stepTime, TEMPLATES, type TemplateSlug, timeWords } from './host-rules'
import { saveTemplate } from './host-store'
import { usePassingChanges } from './use-passing-changes'

type NoteProps = { problem: string | null; done: string | null; saving: boolean }
type DutyProps = CardWords & NoteProps & { on: boolean; hint: string; above?: ReactNode; children: ReactNode }

/** One thing that the host can take care of, with the buttons that turn it on and off. */
export function DutyCard({ title, line, icon, on, hint, above, children, problem, done, saving }: DutyProps) {
  const look = useNotebook()
  return (
    <Gliding style={[styles.card, { borderColor: look.lineStrong }]}>
      <View style={styles.head}>
        <View aria-hidden style={[styles.sign, { backgroundColor: look.raised }]}>
          <Icon name={icon} size={18} color={look.ink} />
        </View>
        <Text role="heading" aria-level={3} style={face(look, 'semibold', 16, styles.title)}>
          {title}
        </Text>
        {on && <Tag label="On" />}
      </View>
      <Soft text={line} />
      {/* Its button gives way to the spinner, and shuts nothing by itself. */}
      <FieldsShut value={saving}>{above}</FieldsShut>
      <Soft size={13} text={hint} />
      <View style={styles.actions}>
        {saving ? <ActivityIndicator size="small" color={look.inkSoft} style={styles.saving} /> : children}
        <View aria-live="polite">{!!done && <Soft size={13} text={done} />}</View>
      </View>
      <ErrorLine text={problem} />
    </Gliding>
  )
}

type TemplateProps = NoteProps & {
  circleId: string
  slug: TemplateSlug
  stored: HostTemplate
  busy: boolean
  onEdit: () => void
  /** Saves it, turned on or off. */
  onSet: (template: HostTemplate, write: () => Promise<Answer<unknown>>) => void
}

function hintOf(slug: TemplateSlug, { time, day }: HostTemplate): string {
  if (slug === 'bookclub') return `${WEEKDAYS[day]}s at ${timeWords(time)}, in the circle's time zone.`
  return slug === 'prayer'
    ? "Wendlow doesn't work out prayer times, so pick the time that suits your circle."
    : "Every day at this time, in the circle's time zone."
}

/** A post at a time that the circle picks; the book club's also on a day of theirs. */
export function TemplateTime({ circleId, slug, stored, busy, onEdit, onSet, ...note }: TemplateProps) {
  const uid = useUserId()
  const { title, line, icon } = TEMPLATES[slug]
  const form = usePassingChanges(`wendlow:host:draft:${uid}:${circleId}:${slug}`, stored, note.saving)
  const { time, day } = form.value
  const isMoved = time !== stored.time || day !== stored.day
  const edit = (part: Partial<HostTemplate>) => {
    onEdit()
    form.change(part)
  }
  const turnOn = () => {
    const template = { ...form.value, enabled: true }
    onSet(template, () => form.save((_changes, seen) => saveTemplate(circleId, uid, slug, template, seen), true))
  }
  // It saves nothing else: what was moved meanwhile stays on the screen.
  const turnOff = () => {
    const template = { ...stored, enabled: false }
    onSet(template, () => saveTemplate(circleId, uid, slug, template, [stored]))
  }
  return (
    <DutyCard
      title={title}
      line={line}
      icon={icon}
      {...note}
      on={stored.enabled}
      hint={hintOf(slug, form.value)}
      above={
        <>
          {slug === 'bookclub' && (
            <DayChips value={[day]} onChange={(days) => edit({ day: days.find((one) => one !== day) ?? day })} />
          )}
          <Stepper
            text={timeWords(time)}
            less={`Earlier, ${title}`}
            onLess={() => edit({ time: stepTime(time, -1) })}
            more={`Later, ${title}`}
            onMore={() => edit({ time: stepTime(time, 1) })}
          />
          <OtherVersion
            form={form}
            action={{ say: onEdit, error: note.problem }}
            by="somebody else"
            says={{ time: timeWords, day: (there) => (slug === 'bookclub' ? (WEEKDAYS[there] ?? '') : '') }}
          />
        </>
      }
    >
      {(!stored.enabled || isMoved) && (
        <PrintedButton small label={stored.enabled ? 'Save changes' : 'Turn on'} disabled={busy} onPress={turnOn} />
      )}
      {stored.enabled && <QuietButton label="Turn off" disabled={busy} onPress={turnOff} />}
    </DutyCard>
  )
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 14, padding: 14, gap: 10, marginBottom: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  sign: { width: 34, height: 34, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  title: { flex: 1, lineHeight: 22 },
  actions: { minHeight: 38, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  saving: { marginLeft: 12 },
})
