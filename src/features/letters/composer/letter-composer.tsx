/*
 * Holds the sheet in which a letter to others is written, and takes it through closing and
 * posting. The letter keeps its own text and draft, while this component adds the checks, the
 * terms gate, the messages and the sharing of a link. While an action runs, closing does nothing
 * and the addressee can't be changed. The parent owns which letter is open and learns through
 * onClosed that it may let go of it.
 */
import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useTermsGate } from '@/features/safety/terms-gate'
import { warn } from '@/ui/haptics'
import { Sheet, toast } from '@/ui/motion-kit'
import { useAction } from '@/ui/screen-kit'
import { DRAFTS_FULL_LINE } from '../letter-drafts'
import { shareLetterLink } from '../letter-links'
import { keepLook } from '../letter-looks'
import { deliveryPreview, letterProblem, postRoundLabel, problemMessage } from '../letter-rules'
import { POST_WORDS, type Posted, postLetter } from '../letters-store'
import { usePaper } from '../paper-page'
import type { Book } from '../pen-friends/use-address-book'
import { Addressee } from './addressee'
import type { DraftLetter } from './draft-letter'
import { LetterForm } from './letter-form'
import { usePart } from './use-letter'

/**
 * One phrase for each state the phone's copy can be in. The form puts it behind the word count,
 * once the letter has words.
 */
const KEPT = {
  saved: 'kept in your drafts',
  full: DRAFTS_FULL_LINE,
  failed: 'could not keep a draft on this phone',
}

/** The phone's own sheet comes up once the letter's has left. */
const AFTER_SHEET_MS = 300

type Props = {
  uid: string
  /** Null while none is open. */
  letter: DraftLetter | null
  book: Book
  /** It was kept, posted or given up. */
  onClosed: (letter: DraftLetter) => void
  onPosted: () => void
}

/** Where letters to others are written. */
export function LetterComposer({ uid, letter, book, onClosed, onPosted }: Props) {
  const action = useAction({ shown: letter !== null })
  const gate = useTermsGate(uid)
  const isBusy = action.busy !== null

  const close = async () => {
    if (!letter || isBusy) return
    // Null means that the phone couldn't keep the letter, so the sheet stays open and nothing is
    // lost. Of the other answers only 'kept' is told; an empty or posted letter closes without a
    // word.
    const left = await letter.close()
    if (!left) return warn()
    if (left === 'kept') toast.show({ text: 'Kept in your drafts.' })
    action.say(null)
    onClosed(letter)
  }

  const post = async (sent: DraftLetter) => {
    const { id, toId, subject, body, viaLink, stationery, stamp } = sent.letter()
    // Checked before the action starts, so a letter with a problem is never sent. The message goes
    // with the letter's id, and the sheet shows it only on that letter.
    const problem = letterProblem({ body, subject, viaLink, recipientId: toId })
    if (problem) {
      warn()
      action.say(problemMessage(problem), id)
      return
    }
    // The cast keeps the wider type. The value is set inside a callback, which TypeScript doesn't
    // follow, so it would otherwise take it for null further down.
    let posted = null as Posted | null
    const isPosted = await action.run(
      id,
      async () => {
        // What is posted is the draft that sent.post hands over, with its isNew mark, and not the
        // fields read above. The gate stands inside, so the letter counts as being posted while
        // the terms are asked about.
        const answer = await sent.post((draft) => gate.send(() => postLetter(draft)))
        if (answer.state === 'ready') {
          posted = answer.value
          keepLook({ stationery, stamp })
        }
        return answer
      },
      {
        failed: POST_WORDS,
        close: () => {
          onClosed(sent)
          onPosted()
        },
        open: () => {
          // Only an answer with a share token opens the phone's sheet.
          const { shareToken, deliverAt } = posted ?? {}
          if (shareToken) setTimeout(() => void shareLetterLink(shareToken, deliverAt), AFTER_SHEET_MS)
        },
      },
    )
    if (isPosted) toast.show({ text: `Posted. It goes out with ${postRoundLabel(posted?.deliverAt ?? new Date())}.` })
  }

  // The letter's id is the key, because the form's fields take their text only when they are first
  // shown. Without it, another letter would appear with the words of the last one.
  return (
    <Sheet full label="Write a letter" visible={letter !== null} onClose={close}>
      {letter && (
        <Writing
          key={letter.letter().id}
          letter={letter}
          book={book}
          posting={isBusy}
          error={action.errorAt === letter.letter().id ? action.error : null}
          onEdit={() => action.error && action.say(null)}
          onPost={() => void post(letter)}
          onClose={close}
        >
          {gate.termsSheet}
        </Writing>
      )}
    </Sheet>
  )
}

type WritingProps = {
  letter: DraftLetter
  book: Book
  posting: boolean
  error: string | null
  onEdit: () => void
  onPost: () => void
  onClose: () => void
  children: ReactNode
}

function Writing({ letter, book, children, ...form }: WritingProps) {
  const look = useNotebook()
  const paper = usePaper(usePart(letter, 'stationery'))
  const isReply = usePart(letter, 'inReplyTo') !== null
  const now = new Date(useNow())
  const small = face(look, 'regular', 13, { color: paper.ink, opacity: 0.75, lineHeight: 18 })
  // What watch returns goes to React as the cleanup, so the watching ends when another letter
  // comes or the form leaves.
  useEffect(() => letter.watch(), [letter])
  return (
    <LetterForm
      {...form}
      letter={letter}
      title={isReply ? 'Write back' : 'Write a letter'}
      placeholder="Take your time. It does not go out until the next post anyway."
      words={KEPT}
      after={<Text style={[small, styles.preview]}>{deliveryPreview(now)}</Text>}
      end={
        <Text style={small}>
          Post goes out at 8am, 2pm and 8pm, and takes an hour to travel. You can unsend right up until it lands.
        </Text>
      }
    >
      {children}
      {/* Whoever is chosen now wouldn't get what is on its way already. */}
      <View style={form.posting && styles.still}>
        <Addressee letter={letter} book={book} ink={paper.ink} onChange={form.onEdit} />
      </View>
    </LetterForm>
  )
}

const styles = StyleSheet.create({ preview: { marginTop: 4 }, still: { pointerEvents: 'none', opacity: 0.6 } })
