import { type ReactNode, useCallback, useState } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useVisit } from '@/core/use-visit'
import { loadMyShares, stopSharingEverywhere } from '@/features/circles/diary-shares'
import { success, warn } from '@/ui/haptics'
import { QuietButton } from '@/ui/notebook-kit'
import { ErrorLine } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import { readersSentence } from './private-pages-rules'
import { NOT_SAVED } from './profile-part'
import { Rule } from './rule'

type Shares = Awaited<ReturnType<typeof loadMyShares>>

type Props = {
  uid: string
  /** The one switch for all circles together, where the server can't share with each by itself. */
  legacy: ReactNode
}

/** Which circles may read the pages that the person keeps private. */
export function PrivatePagesRow({ uid, legacy }: Props) {
  const look = useNotebook()
  const [shares, setShares] = useState<Shares>()
  const [stopping, setStopping] = useState(false)
  const [error, setError] = useState<string | null>(null)

  const read = () => loadMyShares(uid).catch(() => null)
  // A circle's own page may have changed it.
  useVisit(
    useCallback(() => {
      if (!uid) return
      let here = true
      loadMyShares(uid)
        .catch(() => null)
        .then((answer) => {
          if (!here) return
          setShares(answer)
          if (Array.isArray(answer)) setError(null)
        })
      return () => {
        here = false
      }
    }, [uid]),
  )

  if (shares === undefined && uid) return null
  if (shares === undefined || shares === 'missing') {
    return (
      <>
        <Rule />
        {legacy}
      </>
    )
  }
  if (shares === null) {
    return (
      <>
        <Rule />
        <LoadError
          compact
          title="Couldn't load your private pages sharing"
          onRetry={async () => setShares(await read())}
        />
      </>
    )
  }

  const stop = async () => {
    setStopping(true)
    setError(null)
    const stopped = await stopSharingEverywhere(uid).catch(() => false)
    if (stopped) success()
    else warn()
    setShares(stopped ? [] : await read())
    setError(stopped ? null : NOT_SAVED)
    setStopping(false)
  }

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
          disabled={stopping}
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

const styles = StyleSheet.create({ stop: { alignSelf: 'flex-start', marginTop: 10 } })
