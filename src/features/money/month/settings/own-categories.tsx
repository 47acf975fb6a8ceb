/*
 * Lets someone add categories of their own and put them away or bring them back. What is typed
 * lives in a stored draft, and a successful write is then applied to the loaded list, so the rows
 * follow without loading again. Adding and putting away are two separate actions, each with its
 * own busy state and error: the form stays usable while a row is being saved, and the other way
 * round.
 */
import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { QuietButton, Rule } from '@/ui/notebook-kit'
import { Chip, ChipRow, ErrorLine, Field, LinkText, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { MoneyCategory } from '../../categories'
import { addCategory, setCategoryArchived } from '../../categories-store'
import type { Month } from '../use-month'

/**
 * Where the draft starts: no name and no emoji. Only the name is needed to add.
 */
const NOTHING: { name: string; emoji: string | null } = { name: '', emoji: null }
/**
 * Each emoji is its chip's key, so none may stand here twice. Pressing the selected one again sets
 * it back to null.
 */
const EMOJI = ['🏷️', '☕', '🍔', '⛽', '📱', '👕', '📚', '🐾', '💇', '🏋️', '✈️', '🎓']

/** What the sheet of one's own categories holds: more can be added, and those no longer needed put away. */
export function OwnCategories({ uid, categories }: { uid: string; categories: Month['categories'] }) {
  const look = useNotebook()
  // The account is part of the key, so two people on one device don't share a draft.
  const draftKey = `wendlow:money:category:draft:${uid}`
  const adding = useAction({ form: draftKey })
  const putting = useAction({ form: `money categories ${uid}` })
  // What is typed outlasts the sheet, which closes with a slip of the finger.
  const draft = useDraft(draftKey, NOTHING, 'money_categories', () => adding.say(null))
  const { name, emoji } = draft.value
  // Null as long as there is no ready answer, which is not the same as an empty list: the load
  // error can show only for null, and an empty list shows no rows and no closing line.
  const own = categories.data?.state === 'ready' ? categories.data.value : null
  // Changes the loaded list in place of a reload; both adding and putting away go through it.
  const show = (update: (own: MoneyCategory[]) => MoneyCategory[]) =>
    categories.change((data) => withValue(data, update))

  const add = () => {
    // The keyboard's done key also lands here, and the button's disabled state doesn't hold that
    // back. A name of spaces alone counts as empty.
    if (!name.trim()) return
    const write = async () => {
      // The id comes from the draft's save, not from here, and goes to the store together with the
      // words.
      const added = await draft.save((words, id) => addCategory(uid, { id, ...words }))
      // An entry with the same key is taken out before the new one goes to the end, so a category
      // never stands twice: a, b and then a again gives b, a. With any other state the list stays
      // as it was.
      if (added.state === 'ready') show((now) => [...now.filter(({ key }) => key !== added.value.key), added.value])
      return added
    }
    void adding.run('add', write, { failed: 'Not added. Check your connection and try again.' })
  }
  // A category without the archived field counts as in use, so the first press puts it away.
  const put = ({ key, archived = false }: MoneyCategory) =>
    putting.run(key, () => setCategoryArchived(key, !archived), {
      failed: "That didn't save. Check your connection and try again.",
      // Flips from the value that the press saw, the same one the write was based on, so the row
      // shows what was sent.
      after: () => show((now) => now.map((one) => (one.key === key ? { ...one, archived: !archived } : one))),
    })
  const busy = adding.busy !== null
  return (
    <View>
      <SheetTitle text="Your categories" />
      <Field
        label="A new category"
        placeholder="Like coffee or school fees"
        maxLength={40}
        returnKeyType="done"
        editable={!busy}
        value={name}
        onChangeText={(text) => {
          draft.change({ name: text })
          // An error about the last try goes as soon as the name is edited.
          adding.say(null)
        }}
        onSubmitEditing={add}
        style={styles.field}
      />
      <Text style={[kicker(look), styles.kicker]}>An emoji for it</Text>
      <ChipRow>
        {EMOJI.map((one) => (
          <Chip
            key={one}
            small
            label={one}
            selected={one === emoji}
            disabled={busy}
            onPress={() => draft.change({ emoji: one === emoji ? null : one })}
          />
        ))}
      </ChipRow>
      <QuietButton label={busy ? 'Adding…' : 'Add'} disabled={busy || !name.trim()} onPress={add} style={styles.add} />
      <ErrorLine text={adding.error} />
      {!own && categories.failed && (
        <LoadError compact title="Your categories didn't load" onRetry={categories.reload} />
      )}
      {own?.map((category) => (
        <View key={category.key}>
          <Rule />
          <CategoryRow
            category={category}
            busy={putting.busy}
            error={putting.errorAt === category.key ? putting.error : null}
            onPut={() => put(category)}
          />
        </View>
      ))}
      {!!own?.length && (
        <Soft size={13} text="Put away ones leave the add card. Entries keep their name." style={styles.end} />
      )}
    </View>
  )
}

/**
 * Busy is the key of the category being saved and not a yes or no: any key disables the link of
 * each row, but only the row whose key it is says "Saving". The error has already been narrowed to
 * this row.
 */
type RowProps = { category: MoneyCategory; busy: string | null; error: string | null; onPut: () => void }

function CategoryRow({ category: { key, label, emoji, archived }, busy, error, onPut }: RowProps) {
  const look = useNotebook()
  const word = archived ? 'Bring back' : 'Put away'
  return (
    <>
      <View style={styles.row}>
        <Text aria-hidden style={[styles.emoji, archived && styles.away]}>
          {emoji}
        </Text>
        <View style={styles.words}>
          <Text
            numberOfLines={1}
            style={face(look, 'medium', 15, { lineHeight: 21, color: archived ? look.inkFaint : look.ink })}
          >
            {label}
          </Text>
          {archived && <Soft size={13} text="Put away" />}
        </View>
        <LinkText
          tone="quiet"
          label={busy === key ? 'Saving' : word}
          spoken={`${word} ${label}`}
          disabled={busy !== null}
          onPress={onPut}
          style={styles.link}
        />
      </View>
      <ErrorLine text={error} />
    </>
  )
}

/**
 * An emoji brings its own colours, so one that is put away is dimmed by opacity, where the name
 * takes a fainter ink.
 */
const styles = StyleSheet.create({
  field: { marginTop: 16 },
  kicker: { marginBottom: 8 },
  add: { marginTop: 16, marginBottom: 6 },
  link: { alignSelf: 'center' },
  row: { minHeight: 26, flexDirection: 'row', alignItems: 'center', gap: 12 },
  emoji: { fontSize: 18, lineHeight: 24 },
  away: { opacity: 0.5 },
  words: { flex: 1 },
  end: { marginTop: 12 },
})
