import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding } from '@/ui/motion-kit'
import { Card, Chip, PrintedButton, SwitchRow } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Segments, Soft, TextBox } from '@/ui/screen-kit'
import { CIRCLE_KIND_META } from '../circle-kinds'
import { HABIT_SUGGESTIONS } from '../create-circle'
import { SOURCE_WORDS } from '../habit-rules'
import { SUPPORT_STAYS_PRIVATE } from '../joining/visibility-store'
import { useCreateCircle } from './use-create-circle'

const KINDS = ['fitness', 'study', 'support', 'poetry', 'thoughts', 'general'] as const
const WHO = [
  { key: 'private', label: 'Invite only' },
  { key: 'public', label: 'Anyone can find it' },
] as const
const SIZES = [
  { key: 'close', label: 'Close · 2 to 8' },
  { key: 'group', label: 'Group · up to 50' },
] as const

type Props = { uid: string; onMade: () => void }

/** Makes a circle in one go, and offers to invite somebody. */
export function CreateCircle({ uid, onMade }: Props) {
  const { value, change, name, source, visibility, create, creating, error } = useCreateCircle(uid, onMade)
  const logged = source && `Let a logged ${SOURCE_WORDS[source].replace(/^an? /, '')} tick it`
  return (
    <Card style={styles.card}>
      <Part label="Name">
        <TextBox
          autoFocus
          value={value.name}
          onChangeText={(text) => change({ name: text })}
          placeholder="us two · the group · family"
          aria-label="Name"
          maxLength={60}
          editable={!creating}
        />
      </Part>
      <Part label="What it's for">
        <ChipRow>
          {KINDS.map((kind) => (
            <Chip
              key={kind}
              label={CIRCLE_KIND_META[kind].label}
              selected={kind === value.kind}
              disabled={creating}
              onPress={() => change({ kind })}
            />
          ))}
        </ChipRow>
      </Part>
      <Part label="A daily habit">
        <ChipRow>
          {[...HABIT_SUGGESTIONS, null].map((habit) => (
            <Chip
              key={habit}
              label={habit ?? 'No habit'}
              selected={habit === value.habit}
              disabled={creating}
              onPress={() => change({ habit })}
            />
          ))}
        </ChipRow>
        {logged && (
          <SwitchRow
            title={logged}
            line="Each member is asked once first."
            value={value.tickFromLog}
            disabled={creating}
            onChange={(tickFromLog) => change({ tickFromLog })}
          />
        )}
      </Part>
      <Part label="Who can join">
        <Segments
          label="Who can join"
          options={WHO}
          chosen={visibility}
          disabled={creating || value.kind === 'support'}
          onChoose={(key) => change({ visibility: key })}
        />
        {value.kind === 'support' && <Soft size={13} text={SUPPORT_STAYS_PRIVATE} />}
      </Part>
      <Part label="Size">
        <Segments
          label="Size"
          options={SIZES}
          chosen={value.size}
          disabled={creating}
          onChoose={(size) => change({ size })}
        />
      </Part>
      <ErrorLine text={error} />
      <PrintedButton wide label="Create and invite" disabled={!name} loading={creating} onPress={create} />
      <Soft size={13} text="The share sheet opens with a link. Your friend taps it and Wendlow opens on Join." />
    </Card>
  )
}

function Part({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Gliding style={styles.part}>
      <Text role="heading" aria-level={3} style={kicker(useNotebook())}>
        {label}
      </Text>
      {children}
    </Gliding>
  )
}

const styles = StyleSheet.create({ card: { gap: 16 }, part: { gap: 8 } })
