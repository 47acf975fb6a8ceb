'use no memo'

import { t } from '@/core/look/texts'
import { FlexWidget } from '@/platform/widgets'
import { CENTRED, Frame, Lamp, Line, Notice, OPEN_PAGE, type WidgetProps } from './pieces'

/** For how many days in a row there has been a page. */
export function StreakWidget({ data, look }: WidgetProps) {
  if (data.state !== 'ok') return <Notice data={data} look={look} />
  // `pageWritten` switches the lamp, the words and their colour together. The number is printed as
  // it is, so a run of 0 shows "0", where TodayWidget puts a sentence in its place.
  const { pageWritten, streak } = data
  return (
    <Frame look={look}>
      <FlexWidget {...OPEN_PAGE} style={{ ...CENTRED, width: 'match_parent', height: 'match_parent' }}>
        <Lamp look={look} lit={pageWritten} size={44} />
        <Line look={look} text={String(streak)} size={26} weight="bold" />
        <Line
          look={look}
          text={t(pageWritten ? 'widget.keptToday' : 'widget.inARowShort')}
          size={11.5}
          weight="semibold"
          colour={pageWritten ? 'amberText' : 'inkSoft'}
        />
      </FlexWidget>
    </Frame>
  )
}
