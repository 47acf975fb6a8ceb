/*
 * Lets the writer decide what becomes of a finished page: seal it, keep it, let it go, or write
 * on. The card holds no state of its own. `busy` comes in from the screen, the buttons call the
 * page object, and what changes there reaches the card again through the screen.
 */
import { StyleSheet, View } from 'react-native'
import { heldWhile } from '@/core/data/use-held'
import { showDialog } from '@/platform/dialog'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { LinkText, Soft, useLeftNote } from '@/ui/screen-kit'
import type { Choice, PageState, PageWords } from './page-words'

type Props = { page: PageWords; busy: PageState['busy']; onGone: () => void }

export function ChoosingCard({ page, busy, onGone }: Props) {
  const noteIfLeft = useLeftNote()
  // Whoever leaves meanwhile and comes back finds it at work.
  const keep = async (choice: Choice) => {
    // `page.key` is also the key under which the screen holds the page.
    await heldWhile(page.key, page, () => page.keep(choice))
    // `page.keep` resolves without a value whether or not it worked, so the outcome is read from
    // the state afterwards.
    const { error } = page.state()
    if (error) noteIfLeft(error)
  }
  // Only asks. Deleting starts with the second button, and `onGone` runs only when `page.letGo`
  // resolves true; after a failure the card stays.
  const letGo = () =>
    showDialog({
      title: 'Let it go?',
      message: 'What you wrote is deleted from this phone. It was never saved anywhere else.',
      buttons: [
        { text: 'Keep it for now', style: 'cancel' },
        { text: 'Let it go', style: 'destructive', onPress: async () => void ((await page.letGo()) && onGone()) },
      ],
    })
  const kept =
    page.mode === 'unsent' ? 'Kept in Writing as a letter, private to you.' : 'Kept in Writing, private to you.'
  // Covers 'let go' too, which has no spinner here. `writeOn` doesn't look at `busy` itself, so
  // this is what stops a return to writing in the middle of a save.
  const off = busy !== null
  return (
    <Card>
      <CardHead title="What should happen to it?" />
      <View style={styles.choice}>
        <PrintedButton
          label="Seal it"
          icon="lock-closed-outline"
          loading={busy === 'seal'}
          disabled={off}
          onPress={() => void keep('seal')}
        />
        <Soft size={13} text="Kept, but it never comes back to you on its own." />
      </View>
      <View style={[styles.choice, styles.next]}>
        <QuietButton label="Keep it" loading={busy === 'keep'} disabled={off} onPress={() => void keep('keep')} />
        <Soft size={13} text={kept} />
      </View>
      <View style={[styles.choice, styles.next]}>
        <LinkText label="Let it go" tone="danger" disabled={off} onPress={letGo} />
        <Soft size={13} text="Deleted now. Nothing is saved." />
      </View>
      <LinkText label="Keep writing" disabled={off} onPress={page.writeOn} style={styles.on} />
    </Card>
  )
}

const styles = StyleSheet.create({
  choice: { alignItems: 'flex-start', gap: 7 },
  next: { marginTop: 18 },
  on: { marginTop: 24 },
})
