import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { isoDay } from '@/core/days'
import { warn } from '@/ui/haptics'
import { Sheet, toast } from '@/ui/motion-kit'
import { useAction } from '@/ui/screen-kit'
import { LetterForm } from '../composer/letter-form'
import { usePart } from '../composer/use-letter'
import { keepLook } from '../letter-looks'
import { letterDate, letterProblem, problemMessage } from '../letter-rules'
import { usePaper } from '../paper-page'
import { FutureDayChoice } from './future-day-choice'
import { clampFutureDay } from './future-days'
import { type FutureLetterDraft, postFutureLetter } from './future-draft'
import { POST_WORDS } from './future-store'

const UNKEPT = 'could not keep a draft on this phone'
const KEPT = { saved: 'kept on this phone', full: UNKEPT, failed: UNKEPT }

type Props = {
  /** Null while none is open. */
  letter: FutureLetterDraft | null
  onClosed: () => void
  onPosted: () => void
}

/** Where letters to oneself are written, which stay sealed until their day. */
export function FutureComposer({ letter, onClosed, onPosted }: Props) {
  const action = useAction({ shown: letter !== null })
  const isBusy = action.busy !== null

  const close = async () => {
    if (!letter || isBusy) return
    if (!(await letter.close())) return warn()
    action.say(null)
    onClosed()
  }

  const post = async (sent: FutureLetterDraft) => {
    const { deliverOn, subject, body, stationery, stamp } = sent.letter()
    const problem = letterProblem({ body, subject, viaLink: true })
    if (problem) {
      warn()
      action.say(problemMessage(problem))
      return
    }
    let opens = ''
    const isPosted = await action.run(
      'post',
      async () => {
        // Open since yesterday, its day may be too near by now.
        const answer = await postFutureLetter(sent, clampFutureDay(deliverOn, isoDay(new Date())))
        if (answer.state === 'ready') {
          opens = answer.value
          keepLook({ stationery, stamp })
        }
        return answer
      },
      {
        failed: POST_WORDS,
        close: () => {
          onClosed()
          onPosted()
        },
      },
    )
    if (isPosted) toast.show({ text: `Posted to future you. It opens on ${letterDate(opens)}.` })
  }

  return (
    <Sheet full label="To future you" visible={letter !== null} onClose={close}>
      {letter && (
        <Writing
          key={letter.letter().id}
          letter={letter}
          posting={isBusy}
          error={action.error}
          onEdit={() => action.error && action.say(null)}
          onPost={() => void post(letter)}
          onClose={close}
        />
      )}
    </Sheet>
  )
}

type WritingProps = {
  letter: FutureLetterDraft
  posting: boolean
  error: string | null
  onEdit: () => void
  onPost: () => void
  onClose: () => void
}

function Writing({ letter, ...form }: WritingProps): ReactNode {
  const today = useToday()
  const paper = usePaper(usePart(letter, 'stationery'))
  useEffect(() => letter.watch(), [letter])
  return (
    <LetterForm {...form} letter={letter} title="To future you" placeholder="Dear future me…" words={KEPT}>
      {/* Its day goes out with it: another one chosen now would hold for nothing. */}
      <View style={form.posting && styles.still}>
        <FutureDayChoice letter={letter} today={today} ink={paper.ink} onChange={form.onEdit} />
      </View>
    </LetterForm>
  )
}

const styles = StyleSheet.create({ still: { pointerEvents: 'none', opacity: 0.6 } })
