import { createContext, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { withAllInView } from '@/core/data/pages'
import { useNotebook } from '@/core/look/notebook'
import { useEndRoom } from './bar-below'
import { FormFields, FormRoom } from './fields-shut'
import { Foot, type FootProps } from './foot'
import { OnGround } from './ground'
import { KeyboardRoom } from './keyboard-room'
import { SavedCopyNote } from './offline-notices'
import { LoadError } from './states'
import { Together, WAITING } from './together'

export type FrameProps = FootProps & {
  /** Stays at the top: a `PageHeader`, and whatever else must not scroll away. */
  header?: ReactNode
  /** A bar to write in, as wide as the page, which rides on the keyboard. It leaves `useEndRoom()` at its own end. */
  composer?: ReactNode
  /** The paper, where it isn't the usual one. */
  color?: string
}

/** What `useLoad` gives, or as much of it as a screen has put together itself. */
export type PageLoad<T> = {
  /** Null while nothing is known. */
  data: T | null
  failed: boolean
  refreshing: boolean
  reload: () => Promise<unknown>
  refresh: () => unknown
  /** Since when the phone has kept what is shown, where it doesn't come from the server. */
  savedAt?: string | null
}

export type LoadProps<T> = {
  /** What the page shows. It is loaded anew when the page is pulled down. */
  load?: PageLoad<T>
  /** What is said when that fails: "Couldn't load your water". */
  failed?: string
  /** What is said when it fails with something on the page: "Couldn't refresh your water". Else the same. */
  failedAgain?: string
  /** Stands in for the content until something is known; else a few cards. */
  waiting?: ReactNode
}

/** The room round what a page shows. */
export const ContentRoom = createContext({ paddingHorizontal: 18, paddingTop: 4, paddingBottom: 28 })

/** The paper from the status bar down to the keyboard. */
export function PageFrame({ header, foot, error, composer, color, children }: FrameProps & { children: ReactNode }) {
  const look = useNotebook()
  const { top } = useSafeAreaInsets()
  const end = useEndRoom()
  const hasFoot = !!foot || !!error || !!composer
  const room = { paddingHorizontal: 18, paddingTop: header ? 4 : 12, paddingBottom: hasFoot ? 14 : end + 28 }
  return (
    <OnGround.Provider value="page">
      <View style={[styles.page, { backgroundColor: color ?? look.page, paddingTop: header ? 0 : top }]}>
        <FormRoom>
          {header}
          <ContentRoom.Provider value={room}>
            <FormFields>{children}</FormFields>
          </ContentRoom.Provider>
          <Foot foot={foot} error={error} style={[styles.foot, { paddingBottom: end + 14 }]} />
        </FormRoom>
        {composer}
        <KeyboardRoom belowFoot={hasFoot} />
      </View>
    </OnGround.Provider>
  )
}

/** Says above what is shown that it may be old: it comes from the phone, or couldn't be loaded anew. */
export function LoadNotice({ load, failed, failedAgain = failed }: LoadProps<unknown>) {
  if (!load || load.data === null) return null
  if (load.savedAt)
    return <SavedCopyNote savedAt={load.savedAt} onRetry={withAllInView(load.reload)} style={styles.notice} />
  if (!load.failed) return null
  return (
    <View style={styles.notice}>
      <LoadError compact title={failedAgain} onRetry={withAllInView(load.reload)} />
    </View>
  )
}

/** The content, or what stands in for it while nothing is known. */
export function Loaded({ load, failed, waiting = WAITING, together, children }: LoadedProps) {
  if (load && load.data === null)
    return load.failed ? <LoadError title={failed} onRetry={withAllInView(load.reload)} /> : waiting
  if (!together) return children
  return (
    <Together waiting={waiting} isKnown={!!load}>
      {children}
    </Together>
  )
}

type LoadedProps = LoadProps<unknown> & { together?: boolean; children: ReactNode }

const styles = StyleSheet.create({
  page: { flex: 1 },
  foot: { paddingHorizontal: 18, paddingTop: 10 },
  notice: { marginBottom: 14 },
})
