import { useNavigation, usePreventRemove } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { timeWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { Gliding } from '@/ui/motion-kit'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, goBack, OtherVersion, TextBox, useAction } from '@/ui/screen-kit'
import {
  type DayPhotoRow,
  deleteDayPhoto,
  MAX_CAPTION,
  moveDayPhoto,
  saveCaption,
  setHiddenFromResurface,
} from '../photos/day-photos-store'
import { DAY_PHOTO_CAP, dayName } from '../photos/photo-rules'
import { MemoryImage } from '../photos/private-image'
import { MoveCard } from './move-card'

type Props = {
  uid: string
  photo: DayPhotoRow
  /** How wide and high the picture may be. */
  side: number
  /** Shows at once what the server has taken. */
  onChanged: (part: Partial<DayPhotoRow>) => void
  /** It is being deleted; null when that failed. */
  onLeaving: (photo: DayPhotoRow | null) => void
}

const NOT_KEPT = "Couldn't save your words. Try again."

export function MemoryBody({ uid, photo, side, onChanged, onLeaving }: Props) {
  const look = useNotebook()
  const screen = useNavigation()
  const { id, caption, hidden_from_resurface: hidden } = photo
  const key = `wendlow:memory:draft:${uid}:${id}`
  const keeping = useAction({ form: key })
  const action = useAction()
  const [said, setSaid] = useState<string | null>(null)
  const form = useChanges(key, { caption: caption ?? '' })
  const words = form.value.caption
  const isNew = form.changes.caption !== undefined && words.trim() !== (caption ?? '')
  const isKeeping = keeping.busy !== null
  const isBusy = action.busy !== null

  const run = (...[what, write, options]: Parameters<typeof action.run>) => {
    setSaid(null)
    return action.run(what, write, options)
  }
  const keep = () => {
    setSaid(null)
    return keeping.run('words', () => form.save((_changes, seen) => saveCaption(uid, id, words, seen)), {
      failed: NOT_KEPT,
      after: () => onChanged({ caption: words.trim() || null }),
    })
  }

  // Words that are on their way are kept already.
  const leaveFreely = usePreventRemove(isNew && !isKeeping, ({ repeat }) =>
    showDialog({
      title: 'Keep your words?',
      buttons: [
        {
          text: 'Let them go',
          style: 'destructive',
          onPress: () => {
            void form.drop()
            repeat()
          },
        },
        // Whoever has left by themselves meanwhile would be led away from another page.
        { text: 'Keep', onPress: async () => (await keep()) && screen.isFocused() && repeat() },
      ],
    }),
  )

  const move = async (day: string) => {
    const moved = await run(
      'move',
      async () => {
        const answer = await moveDayPhoto(uid, id, day)
        if (answer === 'full') return `That day already holds ${DAY_PHOTO_CAP} photos.`
        return answer === 'ok'
      },
      { failed: "Couldn't move it. Try again." },
    )
    if (!moved) return false
    onChanged({ local_date: day, date_source: 'chosen' })
    setSaid(`Moved to ${dayName(day, true)}.`)
    return true
  }

  const remove = async () => {
    onLeaving(photo)
    const gone = await run('delete', () => deleteDayPhoto(uid, photo), {
      failed: "Couldn't delete. Try again.",
      feel: 'tap',
      after: () => void form.drop(),
      leave: () => {
        leaveFreely()
        goBack('/')
      },
    })
    if (!gone) onLeaving(null)
  }
  const askToRemove = () =>
    showDialog({
      title: 'Delete this photo?',
      message: 'It goes from Wendlow. The copy on your phone stays.',
      buttons: [
        { text: 'Keep', style: 'cancel' },
        { text: 'Delete', style: 'destructive', onPress: remove },
      ],
    })

  return (
    <>
      <MemoryImage
        path={photo.path}
        resizeMode="contain"
        label={caption ?? 'Photo'}
        style={[styles.picture, { width: side, height: side }]}
      />
      <Text style={face(look, 'regular', 13, { ...styles.taken, color: look.inkSoft })}>{takenLine(photo)}</Text>
      <Card>
        <CardHead title="Your words" />
        <TextBox
          multiline
          value={words}
          maxLength={MAX_CAPTION}
          onChangeText={(text) => {
            // "Saved." is said of the words before.
            setSaid(null)
            form.change({ caption: text })
          }}
          aria-label="Your words"
          placeholder="Say something about it, if you like"
        />
        <OtherVersion form={form} action={keeping} says={{ caption: true }} />
        {isNew && (
          <PrintedButton
            small
            label="Save"
            loading={isKeeping}
            onPress={async () => (await keep()) && setSaid('Saved.')}
            style={styles.save}
          />
        )}
      </Card>
      <ErrorLine text={keeping.error} />
      <ErrorLine text={action.error} />
      {said && (
        <Gliding aria-live="polite">
          <Text style={face(look, 'medium', 13, { ...styles.said, color: look.inkSoft })}>{said}</Text>
        </Gliding>
      )}
      <MoveCard day={photo.local_date} busy={action.busy === 'move'} disabled={isBusy} onMove={move} />
      <Gliding style={styles.buttons}>
        <QuietButton
          label={hidden ? 'Show in On this day again' : 'Hide from On this day'}
          icon={hidden ? 'eye-outline' : 'eye-off-outline'}
          loading={action.busy === 'hide'}
          disabled={isBusy}
          onPress={() =>
            run('hide', () => setHiddenFromResurface(uid, id, !hidden), {
              failed: "Couldn't change that. Try again.",
              feel: 'tap',
              after: () => onChanged({ hidden_from_resurface: !hidden }),
            })
          }
        />
        <QuietButton
          label="Delete photo"
          icon="trash-outline"
          tone="danger"
          loading={action.busy === 'delete'}
          disabled={isBusy || isKeeping}
          onPress={askToRemove}
        />
      </Gliding>
    </>
  )
}

function takenLine({ local_date, taken_at, date_source }: DayPhotoRow): string {
  if (date_source !== 'photo' || !taken_at) return 'Added to this day by you'
  return `Taken ${dayName(local_date, true)}, ${timeWords(new Date(taken_at)).toLowerCase()}`
}

const styles = StyleSheet.create({
  picture: { alignSelf: 'center', borderRadius: 18 },
  taken: { lineHeight: 18, marginTop: 10, marginBottom: 14, textAlign: 'center' },
  save: { marginTop: 12 },
  said: { lineHeight: 18, marginBottom: 12 },
  buttons: { gap: 10 },
})
