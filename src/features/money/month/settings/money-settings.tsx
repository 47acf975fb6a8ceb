/*
 * Lays out the money settings as rows, switches and groups, and sends what is pressed to the hooks
 * and callbacks it is given. Chips and built in categories save through the shared settings
 * object, whose busy key says which control is being saved and holds the others back. The switches
 * come from a hook of their own, and the currency and the user's categories open other sheets
 * through the parent. Repeating items and the month's file are left to their own components, fed
 * from the same month data.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { parseTime } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { quietNote } from '@/features/notifications/nudge-rules'
import { loadQuietHours } from '@/features/notifications/nudges'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion/gliding'
import { Rule, SwitchRow } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Chip, ChipRow, ErrorLine, LinkText, SheetTitle, Soft } from '@/ui/screen-kit'
import { currencyOf } from '../../amounts'
import { CATEGORIES, type MoneyCategory } from '../../categories'
import { CategoryMark } from '../../category-mark'
import type { MoneyPrefs } from '../../records'
import type { Amounts } from '../../use-amounts'
import type { Month } from '../use-month'
import { type Settings, type Switches, useSwitches } from '../use-settings'
import { MonthFileGroup } from './month-file-group'
import { RuleList } from './rule-list'

/**
 * The label is also the chip's key, so no two may be alike. A stored time that isn't in this list
 * leaves no chip selected.
 */
const REMINDERS = [
  { label: 'Off', time: null },
  { label: '7 pm', time: '19:00:00' },
  { label: '8 pm', time: '20:00:00' },
  { label: '9 pm', time: '21:00:00' },
  { label: '10 pm', time: '22:00:00' },
]
/**
 * Cuts the seconds off, so '20:00:00' and '20:00' both become '20:00'. Null becomes undefined,
 * which still equals itself when Off is compared with a reminder that isn't set.
 */
const minutesOf = (time: string | null) => time?.slice(0, 5)

type Props = {
  prefs: MoneyPrefs
  /**
   * Its busy is the key of the save under way, or null when there is none. Errors are asked for by
   * the same keys, so a key has to be spelled alike in both places.
   */
  settings: Settings
  data: Month
  month: string
  categoryOf: (key: string) => MoneyCategory
  amounts: Amounts
  onOpen: (sheet: 'currency' | 'categories') => void
}

/** What the settings sheet holds. */
export function MoneySettings({ prefs, settings, data, month, categoryOf, amounts, onOpen }: Props) {
  const { options } = prefs
  const switchOf = useSwitches(data.prefs)
  const today = useToday()
  // Until the quiet hours are there, the note about the reminder stays away; the chips don't wait
  // for it.
  const quiet = useLoad('quiet-hours', loadQuietHours).data
  const reminder = parseTime(options.eveningReminder)
  /** The time that was pressed last, null to turn it off: it shows while it is saved. */
  const [pressed, setPressed] = useState<string | null>()
  // Needs both the quiet hours and a reminder that is set. Only the hour is handed on, which is
  // enough for the full hours offered above.
  const moved = quiet && reminder && quietNote(reminder.hour, quiet, today)
  // Where a currency's symbol is just its code, the row writes it once, as "CHF" and not "CHF
  // CHF".
  const { code, symbol } = currencyOf(prefs.currency)
  return (
    <View>
      <SheetTitle text="Money settings" />
      <View style={styles.first}>
        <OpeningRow
          label="Currency"
          value={symbol === code ? code : `${symbol} ${code}`}
          onPress={() => onOpen('currency')}
        />
      </View>
      {data.categories.data?.state !== 'missing' && (
        <>
          <Rule />
          <OpeningRow label="Your categories" onPress={() => onOpen('categories')} />
        </>
      )}
      <Rule />
      <Switch
        {...switchOf('showMoodLink')}
        title="Show my spending next to how my days felt"
        line="Only on the month page, never on a hard day, never as a notification."
      />
      <Rule />
      <Switch
        {...switchOf('hideAmounts')}
        title="Hide amounts until I tap"
        line="For when someone can see your screen."
      />
      <Rule />
      <Switch
        {...switchOf('moneyIn')}
        title="Money coming in"
        line="Add what you receive too. Off unless you want it."
      />
      <Group title="Built in categories">
        <View>
          {CATEGORIES.map((category, place) => (
            <BuiltInRow key={category.key} category={category} isFirst={place === 0} settings={settings} />
          ))}
        </View>
        <Soft size={13} text="Old entries keep their names." />
      </Group>
      <Group title="Repeating spending">
        <View>
          <RuleList rules={data.rules} categoryOf={categoryOf} amounts={amounts} />
        </View>
      </Group>
      <Group title="Remind me in the evening">
        <ChipRow>
          {REMINDERS.map(({ label, time }) => {
            // Compared by hour and minute, so a stored time matches its chip with or without
            // seconds.
            const chosen = minutesOf(time) === minutesOf(options.eveningReminder)
            // Before the first press, pressed is undefined and not null, so Off isn't taken for
            // the chip being saved. During a save this one also replaces the stored choice as the
            // selected chip, so two are never lit at once.
            const saving = settings.busy === 'reminder' && time === pressed
            return (
              <Chip
                key={label}
                label={label}
                selected={settings.busy === 'reminder' ? saving : chosen}
                saving={saving}
                disabled={settings.busy !== null && !saving}
                onPress={() => {
                  // The chip being saved isn't disabled, so a second press on it still arrives
                  // here and has to be stopped. A press on the stored time has nothing to write.
                  if (chosen || settings.busy !== null) return
                  // Set along with the start of the save, so the chip that was pressed is the one
                  // that shows it.
                  setPressed(time)
                  // Nothing waits for the result here: a failure shows in the error line below the
                  // chips, under the key 'reminder'.
                  void settings.remindAt(time)
                }}
              />
            )
          })}
        </ChipRow>
        {moved && <Soft size={13} text={moved} />}
        <Soft size={13} text="Only on days you haven't added anything." />
        <ErrorLine text={settings.errorAt('reminder')} />
      </Group>
      <Group title="Save a month as a file">
        <MonthFileGroup month={month} entries={data.entries} categoryOf={categoryOf} />
      </Group>
    </View>
  )
}

/**
 * A row that leads to another sheet. The value is joined to the spoken label, since the label
 * given here stands in for the texts inside. The row is at least 26 high, and 9 more above and
 * below make 44 to press.
 */
function OpeningRow({ label, value, onPress }: { label: string; value?: string; onPress: () => void }) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={value ? `${label}, ${value}` : label}
      hitSlop={{ top: 9, bottom: 9 }}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Text numberOfLines={1} style={face(look, 'semibold', 15, { ...styles.label, lineHeight: 21 })}>
        {label}
      </Text>
      {value && <Text style={face(look, 'medium', 14, { color: look.inkSoft })}>{value}</Text>}
      <Icon name="chevron-forward" size={15} color={look.inkFaint} />
    </Pressable>
  )
}

/**
 * Value, error and turn come from spreading what switchOf returns for an option; the title and the
 * line are written at the place of use.
 */
type SwitchProps = ReturnType<Switches> & { title: string; line: string }

const Switch = ({ title, line, value, error, turn }: SwitchProps) => (
  <>
    <SwitchRow title={title} line={line} value={value} onChange={turn} />
    <ErrorLine text={error} />
  </>
)

type BuiltInProps = { category: MoneyCategory; isFirst: boolean; settings: Settings }

/** A category that the app brings along can be kept off the card that adds. */
function BuiltInRow({ category, isFirst, settings }: BuiltInProps) {
  const look = useNotebook()
  // Without loaded preferences nothing counts as hidden.
  const hidden = settings.prefs?.options.hiddenBuiltins ?? []
  const isHidden = hidden.includes(category.key)
  // One key for each category, so "Saving" and an error appear on the row that was pressed, while
  // the links of the other rows are just disabled.
  const key = `builtin:${category.key}`
  const ink = isHidden ? look.inkFaint : look.ink
  // A save sends the whole list, not the change. With ['food', 'home'] hidden, putting food back
  // sends ['home']; hiding another adds its key at the end.
  const without = hidden.filter((other) => other !== category.key)
  // The link's label turns to "Saving" during a save, but the spoken one keeps this word and the
  // category's name, as the same words stand on many rows.
  const word = isHidden ? 'Put back' : 'Keep off the add row'
  return (
    <>
      {!isFirst && <Rule />}
      <View style={[styles.row, styles.wrapping]}>
        <CategoryMark category={category} color={ink} />
        <Text numberOfLines={2} style={face(look, 'medium', 15, { ...styles.name, lineHeight: 21, color: ink })}>
          {category.label}
        </Text>
        <LinkText
          tone="quiet"
          label={settings.busy === key ? 'Saving' : word}
          spoken={`${category.label}: ${word}`}
          disabled={settings.busy !== null}
          onPress={() => settings.save(key, { hiddenBuiltins: isHidden ? without : [...hidden, category.key] })}
          style={styles.end}
        />
      </View>
      <ErrorLine text={settings.errorAt(key)} />
    </>
  )
}

/**
 * The border's colour comes from the notebook's look, so it is set here and can't stand in the
 * fixed styles below.
 */
function Group({ title, children }: { title: string; children: ReactNode }) {
  const look = useNotebook()
  return (
    <Gliding style={[styles.group, { borderTopColor: look.line }]}>
      <Text role="heading" aria-level={3} style={face(look, 'bold', 16, { lineHeight: 22 })}>
        {title}
      </Text>
      {children}
    </Gliding>
  )
}

const styles = StyleSheet.create({
  first: { marginTop: 18 },
  row: { minHeight: 26, flexDirection: 'row', alignItems: 'center', gap: 12 },
  label: { flex: 1 },
  // With large letters on a narrow phone the press stands below the name, which it would leave no room.
  wrapping: { flexWrap: 'wrap' },
  name: { flexGrow: 1, flexShrink: 1 },
  end: { alignSelf: 'center', marginLeft: 'auto' },
  pressed: { opacity: 0.6 },
  group: { borderTopWidth: 1, marginTop: 14, paddingTop: 16, gap: 10 },
})
