/*
 * Draws the card that says who can read the page, and below it the choice of replies while the
 * page is shared. The page's state, the circles that read private pages and whether the account is
 * closed go into `sharingWords`, whose two strings fill the card. A press runs `toggle` through
 * `useAction`: it changes the sharing, reads the page's state afresh and answers with true or with
 * a sentence on what didn't work.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useClosedAccount } from '@/features/circles/closed-account'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Card } from '@/ui/notebook/card'
import { Chip } from '@/ui/notebook/chip'
import { ErrorLine, SectionLabel } from '@/ui/screen/words'
import { ChipRow, Soft, useAction } from '@/ui/screen-kit'
import type { CommentMode } from '../page-store'
import { toggleShared } from './page-actions'
import type { PageEditor } from './page-editor'
import type { PageState } from './page-state'
import { sharingWords } from './sharing-words'
import { useReaders } from './use-readers'

/**
 * The chips stand in this order. The first of each pair is what `page.edit` gets and what
 * `replies` is compared with, the second is only shown.
 */
const REPLIES: [CommentMode, string][] = [
  ['both', 'Public + private'],
  ['public', 'Public only'],
  ['private', 'Private only'],
  ['off', 'No replies'],
]

/** Whether others may read the page, and who may reply. */
export function Sharing({ page, state, locked }: { page: PageEditor; state: PageState; locked: boolean }) {
  const look = useNotebook()
  const { isPublic, sharing, source, replies, shareMessage } = state
  // Until the server has answered, the card says what holds.
  const shared = sharing === 'asking' ? isPublic : state.shared
  const action = useAction()
  // Either one disables and dims the card: the action lasts until `toggle` has returned, which is
  // a little longer than the asking itself.
  const busy = action.busy !== null || sharing === 'asking'
  const isKnown = sharing !== 'unknown'
  // Known before the press: nobody is told that strangers read the page who don't.
  const isClosed = useClosedAccount()
  // Only a private page needs the names of its circles, and before it has loaded nobody knows
  // whether it is one. Otherwise this asks for nothing.
  const readers = useReaders(!shared && state.loaded)
  /** The card says by itself what became of it. Whoever has left the page relies on what they pressed, and hears of it. */
  const toggle = async () => {
    await toggleShared(page)
    // A save for which this waited leaves the page at the same moment.
    await new Promise((done) => setTimeout(done))
    // `state` is still the one from the render before the press, so what came of it has to be read
    // from the page.
    const now = page.state()
    if (now.sharing !== 'known') return 'Your page may be shared. Open it to look again.'
    // Compares with what held before the press. A page that was public must not be so any more;
    // for any other, `shared` must have flipped, say from false to true. If the sharing was
    // unknown before, there is nothing to compare with, and knowing it now is enough.
    if (!isKnown || (isPublic ? !now.isPublic : now.shared !== shared)) return true
    return isPublic
      ? 'Your page is still shared. Open it to try again.'
      : "Your page wasn't shared. Open it to try again."
  }
  // The `shared` from above replaces the one in `state`, so that words and icon agree while the
  // server is asked. Only a definite true brings the words for a closed account.
  const [title, line] = sharingWords({ ...state, shared }, readers, isClosed === true)
  return (
    <View>
      <SectionLabel text="Privacy" />
      <PressableScale
        disabled={busy || (locked && source !== 'none')}
        aria-busy={busy}
        aria-live="polite"
        onPress={() => void action.run('share', toggle, { feel: 'none' })}
        style={busy && styles.asking}
      >
        <Card style={styles.card}>
          <Icon
            name={!isKnown ? 'help-circle-outline' : shared ? 'earth' : 'lock-closed'}
            size={22}
            color={shared || !isKnown ? look.amberText : look.inkSoft}
          />
          <View style={styles.words}>
            <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>{title}</Text>
            <Soft size={13} text={line} />
          </View>
        </Card>
      </PressableScale>
      <ErrorLine text={shareMessage} />
      {shared && isKnown && (
        <View style={styles.replies}>
          <SectionLabel text="Who can reply" />
          <ChipRow style={styles.chips}>
            {REPLIES.map(([key, label]) => (
              <Chip
                key={key}
                label={label}
                selected={replies === key}
                onPress={locked ? undefined : () => page.edit({ replies: key })}
              />
            ))}
          </ChipRow>
          <Soft size={13} text="Public replies are a thread anyone can join. Private replies come only to you." />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  asking: { opacity: 0.6 },
  card: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  words: { flex: 1, gap: 2 },
  replies: { gap: 2, marginBottom: 10 },
  chips: { marginBottom: 8 },
})
