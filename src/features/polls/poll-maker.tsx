import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { Chip } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, ErrorLine, LinkText, Segments, Soft, TextBox } from '@/ui/screen-kit'
import { hasContent, type OfferedDay, POLL_CLOSE_CHOICES, POLL_TYPES, type PollDraft, WRITTEN } from './draft-rules'
import { ABOUT_PEOPLE, COUNTS_LATER } from './poll-rules'

type Props = {
  draft: PollDraft
  change: (part: Partial<PollDraft>) => void
  offered: readonly OfferedDay[]
  /** The question asks to compare people. */
  isAboutPeople: boolean
  isBusy: boolean
  onStartOver: () => void
}

/** What a new poll asks, what it lets people choose from, and how it is counted. */
export function PollMaker({ draft, change, offered, isAboutPeople, isBusy, onStartOver }: Props) {
  const { type, questions, anonymous, closeHours } = draft
  const kept = hasContent(draft, offered)
  return (
    <Gliding style={styles.form}>
      <ChipRow>
        {POLL_TYPES.map(({ key, label }) => (
          <Chip key={key} label={label} selected={key === type} onPress={() => change({ type: key })} />
        ))}
      </ChipRow>
      <View>
        <TextBox
          key={type}
          aria-label="Question"
          placeholder={type === 'yesno' ? 'Ask a yes or no question' : 'Ask about a plan or a choice'}
          maxLength={200}
          value={questions[type]}
          onChangeText={(text) => change({ questions: { ...questions, [type]: text } })}
        />
        <ErrorLine text={isAboutPeople ? ABOUT_PEOPLE : null} />
      </View>
      {type === 'when' && <Days draft={draft} change={change} offered={offered} />}
      {type === 'yesno' && <Soft text="Everyone picks Yes, No or Maybe." />}
      {(type === 'where' || type === 'own') && <Written key={type} type={type} draft={draft} change={change} />}
      <View style={styles.group}>
        <Segments
          label="Who sees the votes"
          options={VOTES}
          chosen={anonymous ? 'anonymous' : 'named'}
          onChoose={(key) => change({ anonymous: key === 'anonymous' })}
        />
        <Soft
          size={13}
          text={`${anonymous ? `Nobody sees who voted for what. ${COUNTS_LATER}` : 'Everyone who votes sees who picked what.'} This can't be changed later.`}
        />
      </View>
      <ChipRow>
        {POLL_CLOSE_CHOICES.map(({ label, hours }) => (
          <Chip
            key={label}
            label={label}
            selected={hours === closeHours}
            onPress={() => change({ closeHours: hours })}
          />
        ))}
      </ChipRow>
      {kept && (
        <View style={styles.kept}>
          <Soft size={13} text="Kept on this phone until you send it." style={styles.shrinks} />
          {!isBusy && <LinkText tone="quiet" label="Start over" onPress={onStartOver} />}
        </View>
      )}
    </Gliding>
  )
}

const VOTES = [
  { key: 'named', label: 'Named' },
  { key: 'anonymous', label: 'Anonymous' },
] as const

type PartProps = Pick<Props, 'draft' | 'change'>

function Days({ draft: { days }, change, offered }: PartProps & Pick<Props, 'offered'>) {
  const picked = offered.filter(({ iso }) => days.includes(iso)).length
  return (
    <View style={styles.group}>
      <Soft text="The next 7 days. Tap the ones that work." />
      <ChipRow>
        {offered.map(({ iso, label }) => {
          const isPicked = days.includes(iso)
          return (
            <Chip
              key={iso}
              label={label}
              selected={isPicked}
              onPress={() => change({ days: isPicked ? days.filter((day) => day !== iso) : [...days, iso] })}
            />
          )
        })}
      </ChipRow>
      {picked < 2 && <Soft size={13} text="Pick at least two days." />}
    </View>
  )
}

function Written({ type, draft, change }: PartProps & { type: keyof typeof WRITTEN }) {
  const look = useNotebook()
  const { field, word, most } = WRITTEN[type]
  const texts = draft[field]
  const set = (next: string[]) => change({ [field]: next })
  return (
    <View style={styles.group}>
      {texts.map((text, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a field is known by its place
        <View key={at} style={styles.field}>
          <TextBox
            placeholder={`${type === 'where' ? 'Place' : 'Option'} ${at + 1}`}
            maxLength={80}
            value={text}
            onChangeText={(typed) => set(texts.map((one, place) => (place === at ? typed : one)))}
            style={styles.grows}
          />
          {texts.length > 2 && (
            <Pressable
              role="button"
              aria-label={`Remove ${word}`}
              hitSlop={10}
              onPress={() => {
                tap()
                set(texts.toSpliced(at, 1))
              }}
              style={({ pressed }) => [styles.remove, pressed && styles.pressed]}
            >
              <Icon name="close" size={20} color={look.inkSoft} />
            </Pressable>
          )}
        </View>
      ))}
      {texts.length < most && (
        <LinkText
          icon="add"
          label={type === 'where' ? 'Add a place' : 'Add an option'}
          onPress={() => set([...texts, ''])}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  form: { gap: 16 },
  group: { gap: 8 },
  field: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  grows: { flex: 1 },
  remove: { width: 32, height: 40, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  kept: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  shrinks: { flexShrink: 1 },
})
