/*
 * Shows a button that starts an export, with the progress as its label and the outcome beneath.
 * The state lives in the export task's module and so outlasts the row, which only subscribes to
 * it. While the visit lasts and the app is in front, the row names its user as the watcher; a
 * gathered copy waits for one before it is saved.
 */
import { useCallback, useEffect, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useSession } from '@/core/session/session'
import { useVisit } from '@/core/use-visit'
import { onAppState } from '@/platform/app-state'
import { QuietButton } from '@/ui/notebook-kit'
import { exportMyData, exportState, forgetResult, onExportChange, watchExport } from './export-task'

/** The settings' button that saves a copy of one's data, and what became of it. */
export function ExportRow() {
  const look = useNotebook()
  const user = useSession().session?.user
  const userId = user?.id ?? ''
  const { status, result } = useExport(userId)
  return (
    <View>
      <QuietButton
        icon="download-outline"
        label={status ?? 'Save a copy of my data'}
        disabled={status !== null}
        onPress={() => exportMyData(userId, user?.email ?? null)}
      />
      {result && (
        <Text aria-live="polite" style={face(look, 'regular', 13, { ...styles.result, color: look.inkSoft })}>
          {result}
        </Text>
      )}
    </View>
  )
}

const IDLE = { status: null, result: null }

function useExport(userId: string) {
  const state = useSyncExternalStore(onExportChange, exportState, exportState)
  // With an empty list the cleanup runs on unmount, and a running export survives it, since
  // `forgetResult` does nothing while there is a status.
  useEffect(() => forgetResult, [])
  useVisit(
    useCallback(() => {
      let unwatch = watchExport(userId)
      // The phone opens no folder picker for an app that isn't in front.
      const stop = onAppState((now) => {
        unwatch()
        if (now === 'active') unwatch = watchExport(userId)
      })
      return () => {
        stop()
        unwatch()
      }
    }, [userId]),
  )
  // One state serves whoever signs in, so another account's progress or result reads as idle here.
  return state.userId === userId ? state : IDLE
}

const styles = StyleSheet.create({
  result: { lineHeight: 18, marginTop: 8, textAlign: 'center' },
})
