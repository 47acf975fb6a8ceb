'use no memo'

import type { ComponentProps, ReactNode } from 'react'
import { t } from '@/core/look/texts'
import { FlexWidget, SvgWidget, TextWidget } from '@/platform/widgets'
import type { WidgetClick, WidgetSnapshot } from '../snapshot-rules'
import { FONT, lampSvg, type WidgetLook } from './looks'

export type WidgetProps = { data: WidgetSnapshot; look: WidgetLook }

export const OPEN_APP: WidgetClick = { clickAction: 'OPEN_APP' }
export const OPEN_PAGE: WidgetClick = { clickAction: 'OPEN_URI', clickActionData: { uri: 'wendlownative://diary' } }

type FrameProps = { look: WidgetLook; paddingVertical?: number; children: ReactNode }

/** The paper that every widget lies on. */
export const Frame = ({ look, paddingVertical = 10, children }: FrameProps) => (
  <FlexWidget
    style={{
      width: 'match_parent',
      height: 'match_parent',
      flexDirection: 'column',
      paddingHorizontal: 10,
      paddingVertical,
      backgroundColor: look.sheet,
      borderWidth: 1,
      borderColor: look.line,
      borderRadius: 22,
    }}
  >
    {children}
  </FlexWidget>
)

type LineProps = {
  look: WidgetLook
  text: string
  size: number
  weight?: keyof typeof FONT
  colour?: keyof WidgetLook
}

/** One line, cut at its end. */
export const Line = ({ look, text, size, weight = 'regular', colour = 'ink' }: LineProps) => (
  <TextWidget
    text={text}
    maxLines={1}
    truncate="END"
    style={{ fontSize: size, fontFamily: FONT[weight], color: look[colour] }}
  />
)

type FlexStyle = ComponentProps<typeof FlexWidget>['style']

export const CENTRED: FlexStyle = { flexDirection: 'column', alignItems: 'center', justifyContent: 'center' }

/**
 * An equal share of a row's room. The phone first gives each what its words need and shares out the rest, unless it has no
 * width of its own.
 */
export const SHARED: FlexStyle = { flex: 1, width: 0 }

export const Lamp = ({ look, lit, size }: { look: WidgetLook; lit: boolean; size: number }) => (
  <SvgWidget svg={lampSvg(look, lit)} style={{ width: size, height: size }} />
)

/** Stands for the whole widget while there is nothing to show. */
export const Notice = ({ data, look }: WidgetProps) => (
  <Frame look={look}>
    <FlexWidget {...OPEN_APP} style={{ ...CENTRED, width: 'match_parent', height: 'match_parent' }}>
      <Lamp look={look} lit={false} size={30} />
      <Line
        look={look}
        text={t(data.state === 'signedOut' ? 'widget.signIn' : 'widget.unavailable')}
        size={13}
        weight="semibold"
        colour="inkSoft"
      />
    </FlexWidget>
  </Frame>
)
