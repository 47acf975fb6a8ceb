import { type ComponentProps, createContext, useContext, useEffect, useState } from 'react'
import { Pressable, Text, View, type ViewStyle } from 'react-native'
import type {
  FlexWidget as PhoneFlex,
  SvgWidget as PhoneSvg,
  TextWidget as PhoneText,
} from 'react-native-android-widget'
import type { WidgetDrawing, WidgetEvent } from './widgets'

export type { WidgetDrawing, WidgetEvent } from './widgets'

/**
 * The browser's twin of the home screen: the same drawings as plain views, taps that go through the same handler, and a
 * place to put widgets.
 */
type Handler = (event: WidgetEvent) => Promise<void>
type Placed = { name: string; draw: (drawing: WidgetDrawing) => void }
type Click = { clickAction?: string; clickActionData?: Record<string, unknown>; accessibilityLabel?: string }

let handler: Handler = async () => {}
const placed = new Set<Placed>()

export const handleWidgets = (handle: Handler) => {
  handler = handle
}

export async function redrawWidgets(name: string, draw: () => Promise<WidgetDrawing>): Promise<void> {
  await Promise.all(
    [...placed].filter((widget) => widget.name === name).map(async (widget) => widget.draw(await draw())),
  )
}

const Tapped = createContext<(click: Click) => void>(() => {})

type HomeWidgetProps = {
  name: string
  width: number
  height: number
  dark?: boolean
  /** The phone opens the app, or a link to it. */
  onOpen: (link?: string) => void
}

/** A widget as it stands on a home screen. */
export function HomeWidget({ name, width, height, dark = false, onOpen }: HomeWidgetProps) {
  const [drawing, setDrawing] = useState<WidgetDrawing | null>(null)
  const tell = (event: Pick<WidgetEvent, 'widgetAction' | 'clickAction' | 'clickActionData'>) =>
    handler({
      widgetInfo: { widgetName: name, widgetId: 0, width, height } as WidgetEvent['widgetInfo'],
      renderWidget: (next) => setDrawing(next as WidgetDrawing),
      ...event,
    })

  // biome-ignore lint/correctness/useExhaustiveDependencies: it is placed once
  useEffect(() => {
    const widget: Placed = { name, draw: setDrawing }
    placed.add(widget)
    void tell({ widgetAction: 'WIDGET_ADDED' })
    return () => void placed.delete(widget)
  }, [name])

  const click = ({ clickAction, clickActionData }: Click) => {
    if (clickAction === 'OPEN_APP') onOpen()
    else if (clickAction === 'OPEN_URI') onOpen(String(clickActionData?.uri))
    else void tell({ widgetAction: 'WIDGET_CLICK', clickAction, clickActionData })
  }
  return (
    <Tapped.Provider value={click}>
      <View role="group" aria-label={`${name}, ${dark ? 'night' : 'day'}`} style={{ width, height }}>
        {drawing && (dark ? drawing.dark : drawing.light)}
      </View>
    </Tapped.Provider>
  )
}

const SIZES = { match_parent: '100%', wrap_content: undefined } as const

/** The phone's two words for sizes; the rest is called the same. */
function styleOf({ width, height, flexGap, ...style }: Record<string, unknown> = {}): ViewStyle {
  const sizeOf = (size: unknown) => (typeof size === 'string' ? SIZES[size as keyof typeof SIZES] : size)
  return { ...style, width: sizeOf(width), height: sizeOf(height), gap: flexGap, flexShrink: 0 } as ViewStyle
}

export function FlexWidget({ children, style, ...click }: ComponentProps<typeof PhoneFlex>) {
  const tapped = useContext(Tapped)
  // Without a weight of its own a child is as large as it needs to be, and never stretched.
  const box: ViewStyle = { alignItems: 'flex-start', overflow: 'hidden', ...styleOf({ ...style }) }
  if (!click.clickAction) return <View style={box}>{children}</View>
  return (
    <Pressable role="button" aria-label={click.accessibilityLabel} onPress={() => tapped(click)} style={box}>
      {children}
    </Pressable>
  )
}

export function TextWidget({ text, style, maxLines }: ComponentProps<typeof PhoneText>) {
  return (
    <Text numberOfLines={maxLines} style={[styleOf({ ...style }), { flexShrink: 1, maxWidth: '100%' }]}>
      {text}
    </Text>
  )
}

export function SvgWidget({ svg, style }: ComponentProps<typeof PhoneSvg>) {
  const { width, height } = styleOf({ ...style })
  const address = `data:image/svg+xml;utf8,${encodeURIComponent(String(svg))}`
  return <img alt="" src={address} width={Number(width)} height={Number(height)} style={{ flexShrink: 0 }} />
}
