import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { appear, Sheet } from '@/ui/motion-kit'
import type { Mailbox } from '../letters-store'
import { Conversation } from './conversation'
import { LetterPage } from './letter-page'
import type { Reader } from './use-reader'
import type { Write } from './write'

type Props = {
  uid: string
  /** By which letters have landed, here as in the mailbox. */
  now: Date
  mailbox: Mailbox
  reader: Reader
  write: Write
  /** Something else is open just now. */
  waits: boolean
  onOpened: (id: string) => void
  onReported: () => void
}

/** A letter, or all letters with somebody, over the mailbox. */
export function ReaderSheet({ uid, now, mailbox, reader, write, waits, onOpened, onReported }: Props) {
  const { letter, personId, isOpen, back } = reader
  return (
    <Sheet full label={letter ? 'A letter' : 'Letters'} visible={isOpen && !waits} onClose={back}>
      {/* Under a letter it stays, and keeps its place. */}
      {personId && (
        <View style={styles.page} aria-hidden={letter !== null}>
          <Conversation uid={uid} now={now} personId={personId} mailbox={mailbox} reader={reader} write={write} />
        </View>
      )}
      {letter && (
        <Animated.View
          key={letter.id}
          entering={personId ? appear() : undefined}
          style={personId ? StyleSheet.absoluteFill : styles.page}
        >
          <LetterPage
            uid={uid}
            now={now}
            letter={letter}
            letters={mailbox.letters}
            reader={reader}
            write={write}
            onOpened={onOpened}
            onReported={onReported}
          />
        </Animated.View>
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
