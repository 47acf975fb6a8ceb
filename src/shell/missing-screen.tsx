import type { ErrorBoundaryProps } from 'expo-router'
import { useContext } from 'react'
import { StyleSheet } from 'react-native'
import { isMissingCode } from '@/core/lazy'
import { applyUpdate } from '@/platform/updates'
import { BarBelow } from '@/ui/bar-below'
import { PageHeader } from '@/ui/notebook/page-header'
import { Page } from '@/ui/page'
import { LoadError } from '@/ui/states'

/**
 * In a browser a screen's code only comes when it is opened. It may not: there is no connection, or the app has been renewed since.
 * The other screens stay, with what was typed there.
 */
export function MissingScreen({ error }: ErrorBoundaryProps) {
  const isTab = useContext(BarBelow) > 0
  if (!isMissingCode(error)) throw error
  return (
    <Page header={!isTab && <PageHeader title="Wendlow" />} style={styles.centred}>
      <LoadError onRetry={openAnew} />
    </Page>
  )
}

/** Code that failed once isn't asked for again, so that the app opens anew at this screen, unless it is out of reach itself. */
async function openAnew() {
  const { ok } = await fetch('/', { method: 'HEAD', cache: 'no-store' })
  if (ok) await applyUpdate()
}

const styles = StyleSheet.create({ centred: { flexGrow: 1, justifyContent: 'center' } })
