import { StyleSheet, View } from 'react-native'
import { failed } from '@/core/data/answer'
import { useChanges } from '@/core/data/use-changes'
import { useLoad } from '@/core/data/use-load'
import { tap } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton, SwitchRow } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Field, OtherVersion, SectionLabel, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { told } from '../told'
import type { Community, Rule, Tag } from '../types'
import { loadHeldWords, type Settings, saveSettings, WORDS_NOT_SAVED } from './moderation-store'
import { TagsField } from './tags-field'

const SLOW = [
  { label: 'Off', value: 0 },
  { label: '1 min', value: 60 },
  { label: '5 min', value: 300 },
  { label: '15 min', value: 900 },
  { label: '1 hour', value: 3600 },
]
const ageWords = (days: number) => (days === 0 ? 'Any' : days === 1 ? '1 day' : `${days} days`)
const AGES = [0, 1, 7, 14, 30].map((value) => ({ label: ageWords(value), value }))
const MOST_RULES = 10

const SAYS = {
  about: 'About',
  welcome: 'Welcome',
  guidelines: 'Guidelines',
  rules: (rules: Rule[]) => `Rules: ${rules.map(({ title }) => title).join(', ') || 'none'}`,
  slow_mode_s: (wait: number) => `Slow mode: ${SLOW.find(({ value }) => value === wait)?.label ?? `${wait} s`}`,
  min_account_days: (days: number) => `Account age to join: ${ageWords(days)}`,
}

type Props = {
  uid: string
  community: Community
  tags: Tag[]
  /** They may also let the community rest. */
  isStaff: boolean
}

/** A community's texts, rules and what it asks of posts. Only what was changed here is saved. */
export function SettingsTab({ uid, community, tags, isStaff }: Props) {
  const words = useLoad(`community words:${community.id}`, () => loadHeldWords(community.id), ['communities'])
  const held = words.data?.state === 'ready' ? words.data.value : null
  const { about, welcome, guidelines, rules, slow_mode_s, hold_first_post, require_flair, min_account_days } = community
  const key = `wendlow:community:settings:draft:${uid}:${community.id}`
  const form = useChanges<Settings>(key, {
    about,
    welcome,
    guidelines,
    rules,
    slow_mode_s,
    hold_first_post,
    require_flair,
    min_account_days,
    archived: community.archived_at !== null,
    words: held ?? '',
  })
  const action = useAction({ form: key })
  const now = form.value
  const change = (part: Partial<Settings>) => {
    action.say(null)
    form.change(part)
  }
  const setRule = (at: number, part: Partial<Rule>) =>
    change({ rules: now.rules.map((rule, place) => (place === at ? { ...rule, ...part } : rule)) })

  const save = async () => {
    const write = () =>
      form.save(async ({ words: typed, archived, ...rest }, seen) => {
        const changes = {
          ...rest,
          ...(isStaff && archived !== undefined && { archived }),
          ...(held !== null && typed !== undefined && { words: typed }),
        }
        const answer = await saveSettings(community.id, changes, seen)
        // Words typed on an earlier visit wait until the stored ones are known.
        const isWaiting = held === null && typed !== undefined
        return answer.state === 'ready' && isWaiting ? failed('refused', WORDS_NOT_SAVED) : answer
      })
    const send = async () => {
      const answer = await write()
      if (answer.state === 'failed' && answer.message === WORDS_NOT_SAVED) {
        return 'Settings saved, but the word list did not. Try again.'
      }
      return told(Promise.resolve(answer), 'Not saved. Your changes are still here. Try again.')
    }
    await action.run('save', send, { after: () => toast.show({ text: 'Saved' }) })
  }

  return (
    <>
      <Field
        multiline
        label="About"
        placeholder="One line about the community"
        maxLength={500}
        value={now.about}
        onChangeText={(text) => change({ about: text })}
      />
      <Field
        multiline
        label="Welcome (shown before joining)"
        placeholder="A warm hello and what this place is for"
        maxLength={1000}
        value={now.welcome}
        onChangeText={(text) => change({ welcome: text })}
      />
      <Field
        multiline
        label="Post guidelines (shown on every new post)"
        placeholder="What a good post here looks like"
        maxLength={2000}
        value={now.guidelines}
        onChangeText={(text) => change({ guidelines: text })}
      />

      <SectionLabel text="Rules (up to 10)" />
      {now.rules.map((rule, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a rule is its place in the list
        <View key={at} style={styles.rule}>
          <View style={styles.line}>
            <TextBox
              style={styles.title}
              placeholder={`Rule ${at + 1}`}
              maxLength={80}
              value={rule.title}
              onChangeText={(title) => setRule(at, { title })}
            />
            <QuietButton
              label="Remove"
              onPress={() => change({ rules: now.rules.filter((_rule, place) => place !== at) })}
            />
          </View>
          <TextBox
            multiline
            placeholder="What it means, in a line"
            maxLength={300}
            value={rule.body}
            onChangeText={(body) => setRule(at, { body })}
          />
        </View>
      ))}
      {now.rules.length < MOST_RULES && (
        <QuietButton
          icon="add"
          label="Add a rule"
          onPress={() => change({ rules: [...now.rules, { title: '', body: '' }] })}
          style={styles.add}
        />
      )}

      <TagsField uid={uid} community={community.id} tags={tags} />
      <Switch
        title="Every post needs a tag"
        value={now.require_flair}
        onChange={(on) => change({ require_flair: on })}
      />
      <SectionLabel text="Slow mode" />
      <Choices options={SLOW} chosen={now.slow_mode_s} onChoose={(value) => change({ slow_mode_s: value })} />
      <Switch
        title="Check a new member's first post before others see it"
        value={now.hold_first_post}
        onChange={(on) => change({ hold_first_post: on })}
      />
      <SectionLabel text="Account age to join" />
      <Choices options={AGES} chosen={now.min_account_days} onChoose={(value) => change({ min_account_days: value })} />

      <SectionLabel text="Held words (comma separated)" />
      {words.failed && held === null && (
        <Soft text="Couldn't load the held words, so they won't be changed when you save. Pull down on the queue to try again." />
      )}
      <TextBox
        multiline
        editable={held !== null}
        autoCapitalize="none"
        aria-label="Held words"
        placeholder="Posts with these words wait for a check"
        value={now.words}
        onChangeText={(text) => change({ words: text })}
      />
      {isStaff && (
        <Switch title="Resting (read only)" value={now.archived} onChange={(on) => change({ archived: on })} />
      )}
      <View style={styles.save}>
        <OtherVersion form={form} action={action} by="somebody else" says={SAYS} />
        <ErrorLine text={action.error} />
        <PrintedButton label="Save" loading={action.busy !== null} onPress={() => void save()} style={styles.end} />
      </View>
    </>
  )
}

type SwitchProps = { title: string; value: boolean; onChange: (on: boolean) => void }

function Switch({ onChange, ...row }: SwitchProps) {
  return (
    <SwitchRow
      {...row}
      onChange={(on) => {
        tap()
        onChange(on)
      }}
    />
  )
}

type ChoicesProps = { options: { label: string; value: number }[]; chosen: number; onChoose: (value: number) => void }

const Choices = ({ options, chosen, onChoose }: ChoicesProps) => (
  <ChipRow style={styles.choices}>
    {options.map(({ label, value }) => (
      <Chip key={value} label={label} selected={value === chosen} onPress={() => onChoose(value)} />
    ))}
  </ChipRow>
)

const styles = StyleSheet.create({
  rule: { gap: 8, marginBottom: 14 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  title: { flex: 1 },
  add: { alignSelf: 'flex-start', marginBottom: 12 },
  choices: { marginBottom: 8 },
  save: { marginTop: 20, gap: 10 },
  end: { alignSelf: 'flex-end' },
})
