import type { ComponentProps, ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { type FrameProps, Loaded, LoadNotice, type LoadProps, PageFrame, useContentRoom } from './page-frame'
import { RefreshScroll } from './refresh-scroll'

type ScrollProps = Omit<ComponentProps<typeof RefreshScroll>, 'style' | 'contentContainerStyle' | 'children'>

type Props<T> = FrameProps &
  LoadProps<T> &
  ScrollProps & {
    /** A title that scrolls away with the rest, as on the tabs. */
    lead?: ReactNode
    /** Off for content that fills the page or scrolls by itself. */
    scrolls?: boolean
    /** Laid over the content's own paddings. */
    style?: StyleProp<ViewStyle>
    /** A function is given what was loaded, and asked only once there is something. */
    children?: ReactNode | ((data: T) => ReactNode)
  }

/**
 * The frame of every screen: header, content that scrolls and can be pulled, foot, and room at the sides, at the end and
 * above the keyboard. What can grow past a screen or two is a `ListPage`.
 *
 *     <Page header={<PageHeader title="Water" />} load={water} failed="Couldn't load your water">
 *       {({ logs }) => <Glasses logs={logs} />}
 *     </Page>
 */
export function Page<T>({
  header,
  foot,
  error,
  composer,
  color,
  load,
  failed,
  waiting,
  lead,
  scrolls = true,
  style,
  children,
  ...scroll
}: Props<T>) {
  const frame = { header, foot, error, composer, color }
  const content = [useContentRoom(frame), style]
  const shown = typeof children !== 'function' ? children : load && load.data !== null ? children(load.data) : null
  const inside = (
    <>
      {lead}
      <LoadNotice load={load} failed={failed} />
      <Loaded load={load} failed={failed} waiting={waiting}>
        {shown}
      </Loaded>
    </>
  )
  return (
    <PageFrame {...frame}>
      {scrolls ? (
        <RefreshScroll
          showsVerticalScrollIndicator={false}
          refreshing={load?.refreshing}
          onRefresh={load?.refresh}
          {...scroll}
          contentContainerStyle={content}
        >
          {inside}
        </RefreshScroll>
      ) : (
        <View style={[{ flex: 1 }, content]}>{inside}</View>
      )}
    </PageFrame>
  )
}
