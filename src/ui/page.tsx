import { type ComponentProps, type ReactNode, useContext } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { ContentRoom, type FrameProps, Loaded, LoadNotice, type LoadProps, PageFrame } from './page-frame'
import { RefreshScroll } from './refresh-scroll'
import { useReadTogether } from './together'

type BodyProps<T> = LoadProps<T> &
  Omit<ComponentProps<typeof RefreshScroll>, 'style' | 'contentContainerStyle' | 'children'> & {
    /** A title that scrolls away with the rest, as on the tabs. */
    lead?: ReactNode
    /** Its cards load by themselves, too: all of them show at once. */
    together?: boolean
    /** Laid over the content's own paddings. */
    style?: StyleProp<ViewStyle>
    /** A function is given what was loaded, and asked only once there is something. */
    children?: ReactNode | ((data: T) => ReactNode)
  }

type Props<T> = FrameProps &
  BodyProps<T> & {
    /** For content that lays itself out: it fills the page, or draws a `PageBody` that begins anew by its `key`. */
    bare?: boolean
  }

/**
 * The frame of every screen: header, content that scrolls and can be pulled, foot, and room at the sides, at the end and
 * above the keyboard. What can grow past a screen or two is a `ListPage`.
 *
 *     <Page header={<PageHeader title="Water" />} load={water} failed="Couldn't load your water">
 *       {({ logs }) => <Glasses logs={logs} />}
 *     </Page>
 */
export function Page<T>({ header, foot, error, composer, color, bare, ...body }: Props<T>) {
  return (
    <PageFrame header={header} foot={foot} error={error} composer={composer} color={color}>
      {bare && typeof body.children !== 'function' ? body.children : <PageBody {...body} />}
    </PageFrame>
  )
}

/** What scrolls on a `Page`. */
export function PageBody<T>({
  load,
  failed,
  failedAgain,
  waiting,
  together,
  lead,
  style,
  children,
  ...scroll
}: BodyProps<T>) {
  const room = useContext(ContentRoom)
  useReadTogether(together)
  const shown = typeof children !== 'function' ? children : load && load.data !== null ? children(load.data) : null
  return (
    <RefreshScroll
      showsVerticalScrollIndicator={false}
      refreshing={load?.refreshing}
      onRefresh={load?.refresh}
      {...scroll}
      contentContainerStyle={[room, style]}
    >
      {lead}
      <LoadNotice load={load} failed={failed} failedAgain={failedAgain} />
      <Loaded load={load} failed={failed} waiting={waiting} together={together}>
        {shown}
      </Loaded>
    </RefreshScroll>
  )
}
