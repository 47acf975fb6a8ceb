'use no memo'

import { t } from '@/core/look/texts'
import { MOOD_EMOJI, MOOD_LABEL } from '@/features/moods/mood-rules'
import { FlexWidget, TextWidget } from '@/platform/widgets'
import type { WidgetClick } from '../snapshot-rules'
import { QUICK_MOODS } from './looks'
import { CENTRED, Frame, Line, Notice, OPEN_APP, SHARED, type WidgetProps } from './pieces'

/** How somebody is, in one tap. */
export function MoodWidget({ data, look }: WidgetProps) {
  // Only the 'ok' state has a day and a mood, so this return also narrows the type for the lines
  // below.
  if (data.state !== 'ok') return <Notice data={data} look={look} />
  const { day, mood, hidden } = data
  return (
    // In one row of the home screen the chosen mood's frame needs the room.
    <Frame look={look} paddingVertical={8}>
      <FlexWidget
        style={{
          width: 'match_parent',
          height: 'match_parent',
          flexDirection: 'row',
          alignItems: 'center',
          flexGap: 2,
        }}
      >
        <FlexWidget {...OPEN_APP} style={{ flexDirection: 'column', justifyContent: 'center' }}>
          <Line look={look} text={t('widget.rightNow')} size={10} weight="semibold" colour="inkFaint" />
          <Line look={look} text={t('widget.howAreYou')} size={13} weight="bold" />
        </FlexWidget>
        {QUICK_MOODS.map((quick) => {
          // While `hidden` is set no mood is framed, though each area can still be tapped. A null
          // mood, or one that QUICK_MOODS lacks, frames none either.
          const chosen = !hidden && quick === mood
          // The tap carries the day that was drawn, not the day on which it is tapped.
          // widgetTaskHandler compares the two: 'calm' drawn on a Monday and tapped on Tuesday
          // isn't saved, and Tuesday's state is drawn instead.
          const tap: WidgetClick = { clickAction: 'MOOD', clickActionData: { day, mood: quick } }
          return (
            <FlexWidget
              key={quick}
              {...tap}
              accessibilityLabel={MOOD_LABEL[quick]}
              style={{
                ...CENTRED,
                ...SHARED,
                height: 40,
                borderRadius: 12,
                backgroundColor: chosen ? look.page : look.sheet,
                ...(chosen && { borderWidth: 1.5, borderColor: look.ink }),
              }}
            >
              <TextWidget text={MOOD_EMOJI[quick]} style={{ fontSize: 22 }} />
            </FlexWidget>
          )
        })}
      </FlexWidget>
    </Frame>
  )
}
