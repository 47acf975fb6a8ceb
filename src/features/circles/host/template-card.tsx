import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { WEEKDAYS } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { DayChips, ErrorLine, Soft, Stepper } from '@/ui/screen-kit'
import { Tag } from '@/ui/theme-kit'
import { type CardWords, type HostTemplate, stepTime, TEMPLATES, type TemplateSlug, timeWords } from './host-rules'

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
      {above}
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
  slug: TemplateSlug
  stored: HostTemplate
  /** With what isn't saved yet. */
  edited: HostTemplate
  busy: boolean
  onEdit: (part: Partial<HostTemplate>) => void
  onSet: (on: boolean) => void
}

function hintOf(slug: TemplateSlug, { time, day }: HostTemplate): string {
  if (slug === 'bookclub') return `${WEEKDAYS[day]}s at ${timeWords(time)}, in the circle's time zone.`
  return slug === 'prayer'
    ? "Wendlow doesn't work out prayer times, so pick the time that suits your circle."
    : "Every day at this time, in the circle's time zone."
}

/** A post at a time that the circle picks; the book club's also on a day of theirs. */
export function TemplateTime({ slug, stored, edited, busy, onEdit, onSet, ...note }: TemplateProps) {
  const { title, line, icon } = TEMPLATES[slug]
  const { time, day } = edited
  const isMoved = time !== stored.time || day !== stored.day
  return (
    <DutyCard
      title={title}
      line={line}
      icon={icon}
      {...note}
      on={stored.enabled}
      hint={hintOf(slug, edited)}
      above={
        <>
          {slug === 'bookclub' && (
            <DayChips value={[day]} onChange={(days) => onEdit({ day: days.find((one) => one !== day) ?? day })} />
          )}
          <Stepper
            text={timeWords(time)}
            less={`Earlier, ${title}`}
            onLess={() => onEdit({ time: stepTime(time, -1) })}
            more={`Later, ${title}`}
            onMore={() => onEdit({ time: stepTime(time, 1) })}
          />
        </>
      }
    >
      {(!stored.enabled || isMoved) && (
        <PrintedButton
          small
          label={stored.enabled ? 'Save changes' : 'Turn on'}
          disabled={busy}
          onPress={() => onSet(true)}
        />
      )}
      {stored.enabled && <QuietButton label="Turn off" disabled={busy} onPress={() => onSet(false)} />}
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
