import type { ReactNode } from 'react'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import type { PageLoad } from '@/ui/page-frame'
import { goBack } from '@/ui/screen-kit'
import { PrivacyLine } from './privacy-line'

const PRIVATE = 'Only you can see this. Nothing here is shared.'

type Props<T> = {
  title: string
  /** What is shown, loaded anew when the page is pulled down. */
  load?: PageLoad<T>
  /** What is said when that fails: "Couldn't load your water". */
  failed?: string
  /** At the end of the header. */
  right?: ReactNode
  /** Where "Back" leads whoever came by a link. */
  home?: string
  /** Null leaves the line out. */
  privacy?: string | null
  /** Cards that wait for no load: they stand above what is loaded. */
  above?: ReactNode
  /** A function is given what was loaded, once there is something. */
  children?: ReactNode | ((data: T) => ReactNode)
}

/** The frame of every health page: its title, who can see it, and cards. */
export function HealthScreen<T>({
  title,
  load,
  failed,
  right,
  home = '/health',
  privacy = PRIVATE,
  above,
  children,
}: Props<T>) {
  return (
    <Page
      header={<PageHeader title={title} right={right} onBack={() => goBack(home)} />}
      together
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
