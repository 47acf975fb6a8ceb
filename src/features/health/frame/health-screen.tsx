import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import type { PageLoad } from '@/ui/page-frame'

const PRIVATE = 'Only you can see this. Nothing here is shared.'

type Props<T> = {
  title: string
  /** What is shown, loaded anew when the page is pulled down. */
  load?: PageLoad<T>
  /** What is said when that fails: "Couldn't load your water". */
  failed?: string
  /** At the end of the header. */
  right?: ReactNode
  /** Null leaves the line out. */
  privacy?: string | null
  /** Cards that wait for no load: they stand above what is loaded. */
  above?: ReactNode
  /** A function is given what was loaded, once there is something. */
  children?: ReactNode | ((data: T) => ReactNode)
}

/** The frame of every health page: its title, who can see it, and cards. */
export function HealthScreen<T>({ title, load, failed, right, privacy = PRIVATE, above, children }: Props<T>) {
  return (
    <Page
      header={<PageHeader title={title} right={right} />}
      load={load}
      failed={failed}
      lead={
        <>
          {!!privacy && <PrivacyLine text={privacy} />}
          {above}
        </>
      }
    >
      {children}
    </Page>
  )
}

function PrivacyLine({ text }: { text: string }) {
  const look = useNotebook()
  return (
    <View style={styles.privacy}>
      <Icon name="lock-closed-outline" size={13} color={look.inkFaint} />
      <Text style={face(look, 'regular', 12.5, { ...styles.words, color: look.inkFaint })}>{text}</Text>
    </View>
  )
}

/** Stands alone on the page of a tool that the server doesn't have yet. */
export function NotReady({ what = 'This' }: { what?: string }) {
  const look = useNotebook()
  return (
    <Card>
      <Text style={face(look, 'regular', 14.5, { color: look.inkSoft, lineHeight: 21 })}>
        {what} is not ready yet. It will be here soon.
      </Text>
    </Card>
  )
}

const styles = StyleSheet.create({
  privacy: { flexDirection: 'row', gap: 6, marginBottom: 14, marginHorizontal: 2 },
  words: { flex: 1, lineHeight: 17, marginTop: -2 },
})
