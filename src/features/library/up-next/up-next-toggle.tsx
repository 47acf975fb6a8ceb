import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { failureWords } from '@/core/data/failure-words'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { success, tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding, Sheet } from '@/ui/motion-kit'
import { PressDim } from '@/ui/notebook/press-dim'
import { QuietButton, Rule } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, SheetTitle, Soft, useAction, useLeftNote } from '@/ui/screen-kit'
import type { LibraryItem } from '../item-rules'
import { clearMoment, writeMoment } from '../moments-store'
import { nicheLabel } from '../shelf-names'
import { UpNextLine } from './up-next-line'
import { changeUpNext, loadUpNext, type UpNextEntry, upNextWords } from './up-next-store'

type Props = {
  uid: string
  item: LibraryItem
  /** Another sheet is open here: the one of this waits until that is closed. */
  waits: boolean
  /** The thing's new place, null when it was taken out. */
  onChanged: (place: number | null) => void
}

/** Puts a thing into Up next or takes it out, at the end of a card of its page. */
export function UpNextToggle({ uid, item, waits, onChanged }: Props) {
  const look = useNotebook()
  const today = useToday()
  const action = useAction({ form: `up next ${item.id}` })
  const noteIfLeft = useLeftNote()
  /** All five places, while one of them is to be given up. */
  const [full, setFull] = useState<UpNextEntry[] | null>(null)
  const isIn = item.up_next_pos !== null
  const moment = { itemId: item.id, kind: 'up_next', today } as const

  const mayEnter = item.status === 'interested' || item.status === 'planned'
  // Moved on meanwhile, it needs no place any more.
  if (full && !mayEnter) setFull(null)

  const close = () => {
    action.say(null)
    setFull(null)
  }
  /** As the last one, in the place of another where it takes one. */
  const enter = async (left?: string) => {
    const saved = await changeUpNext(uid, (ids) => [...ids.filter((id) => id !== item.id && id !== left), item.id])
    if (saved.state !== 'ready') return saved
    void writeMoment(uid, moment)
    if (left) void clearMoment(uid, { ...moment, itemId: left })
    success()
    close()
    onChanged(saved.value.length)
    return saved
  }
  const put = async () => {
    const saved = await enter()
    if (saved.state !== 'failed' || saved.message !== 'up_next_full') return saved
    const entries = await loadUpNext(uid)
    if (entries.state === 'ready') {
      setFull(entries.value)
      noteIfLeft(failureWords(saved, upNextWords))
    }
    return entries
  }
  const takeOut = async () => {
    const saved = await changeUpNext(uid, (ids) => ids.filter((id) => id !== item.id))
    if (saved.state !== 'ready') return saved
    void clearMoment(uid, moment)
    onChanged(null)
    return saved
  }

  if (!isIn && !mayEnter) return null
  return (
    <Gliding>
      <Rule />
      <View style={styles.row}>
        <Icon name="arrow-forward-circle-outline" size={18} color={look.inkSoft} />
        <Text style={face(look, 'medium', 14.5, { flex: 1, lineHeight: 20 })}>
          {isIn ? `Number ${item.up_next_pos} in Up next` : 'Up next'}
        </Text>
        {action.busy ? (
          <ActivityIndicator size="small" color={look.inkSoft} />
        ) : (
          <LinkText
            label={isIn ? 'Take it out' : 'Put it in Up next'}
            style={styles.link}
            onPress={() =>
              isIn
                ? action.run('out', takeOut, { failed: upNextWords, feel: 'none' })
                : action.run('in', put, { failed: upNextWords, feel: 'none' })
            }
          />
        )}
      </View>
      {!full && <ErrorLine text={action.error} />}
      <Sheet visible={full !== null && !waits} onClose={close} error={action.error}>
        <View style={styles.head}>
          <SheetTitle text="Up next holds five" />
          <Soft text={`Which one goes back to its shelf to make room for ${within(item.title)}?`} />
        </View>
        {full?.map((entry, at) => (
          <PressDim
            key={entry.id}
            scaleTo={0.98}
            role="button"
            aria-disabled={action.busy !== null}
            disabled={action.busy !== null}
            onPress={() => {
              tap()
              void action.run(entry.id, () => enter(entry.id), { failed: upNextWords, feel: 'none' })
            }}
          >
            <UpNextLine place={at + 1} item={entry} under={`Back to ${nicheLabel(entry.niche)}`}>
              {action.busy === entry.id ? (
                <ActivityIndicator size="small" color={look.inkSoft} />
              ) : (
                <Icon name="return-down-back-outline" size={18} color={look.inkSoft} />
              )}
            </UpNextLine>
          </PressDim>
        ))}
        <QuietButton
          label="Keep Up next as it is"
          disabled={action.busy !== null}
          onPress={close}
          style={styles.keep}
        />
      </Sheet>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 10, marginBottom: -8 },
  link: { alignSelf: 'center' },
  head: { gap: 4, marginBottom: 8 },
  keep: { marginTop: 14 },
})
