import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { loadMyShares, stopSharingEverywhere } from '@/features/circles/diary-shares'
import { QuietButton, Rule } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import { readersSentence } from './private-pages-rules'

const STILL_SHARED = 'Your private pages may still be shared. Try again.'

type Props = {
  uid: string
  /** The one switch for all circles together, where the server can't share with each by itself. */
  legacy: ReactNode
}

/** Which circles may read the pages that the person keeps private. */
export function PrivatePagesRow({ uid, legacy }: Props) {
  const look = useNotebook()
  const read = async () => {
    const found = await loadMyShares(uid)
    if (!found) throw new Error('The shares were not read')
    return found
  }
  // A circle's own page may have changed it, or a press on the last visit that arrives only now.
  const load = useLoad(uid ? `diary-shares:${uid}` : null, read, ['circle_diary_shares'])
  const { busy, error, run } = useAction({ form: `private pages ${uid}` })

  // Its room: nothing below it moves when the answer comes.
  if (load.loading && uid) return <View style={styles.waiting} />
  if (load.data === 'missing' || !uid) {
    return (
      <>
        <Rule />
        {legacy}
      </>
    )
  }
  // Others' pages can't be opened yet, so there is nothing to share.
  if (!hasPath('/entry/x')) return null
  // What was true on an earlier visit may not be any more: nobody should rely on it.
  if (!load.data || load.failed) {
    return (
      <>
        <Rule />
        <LoadError compact title="Couldn't load your private pages sharing" onRetry={load.reload} />
      </>
    )
  }

  const shares = load.data
  const stop = () => run('stop', () => stopSharingEverywhere(uid), { failed: STILL_SHARED, after: load.reload })

  return (
    <>
      <Rule />
      <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>Private pages in circles</Text>
      <Text style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
        {readersSentence(shares.map(({ name }) => name))}
      </Text>
      {shares.length > 0 && (
        <QuietButton
          tone="danger"
          label="Stop sharing with every circle"
          disabled={busy !== null}
          onPress={() =>
            confirmAction(
              'Stop sharing with every circle?',
              "No circle can read your private pages after this. You can turn it on again on a circle's page.",
              'Stop sharing',
              stop,
            )
          }
          style={styles.stop}
        />
      )}
      <ErrorLine text={error} />
    </>
  )
}

const styles = StyleSheet.create({
  waiting: { height: 80 },
  stop: { alignSelf: 'flex-start', marginTop: 10 },
})
