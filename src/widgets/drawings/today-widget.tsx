'use no memo'

import { t } from '@/core/look/texts'
import { FlexWidget, SvgWidget } from '@/platform/widgets'
import type { DaySnapshot, WidgetClick } from '../snapshot-rules'
import { tickSvg, type WidgetLook } from './looks'
import { CENTRED, Frame, Lamp, Line, Notice, OPEN_APP, OPEN_PAGE, SHARED, type WidgetProps } from './pieces'

/** Today's page and the first habits of the day. */
export function TodayWidget({ data, look }: WidgetProps) {
  if (data.state !== 'ok') return <Notice data={data} look={look} />
  // The head and the button take the height they need, and the row between them gets the rest
  // through `flex: 1` with `height: 0`. With `hidden` set, a single line about the count stands in
  // for the tiles, so that no habit's name is drawn.
  return (
    <Frame look={look}>
      <Head data={data} look={look} />
      <FlexWidget
        style={{
          flex: 1,
          height: 0,
          width: 'match_parent',
          flexDirection: 'row',
          alignItems: 'center',
          flexGap: 6,
          marginVertical: 6,
        }}
      >
        {data.hidden || data.habits.length === 0 ? (
          <Line look={look} text={habitsLeft(data)} size={13} weight="semibold" colour="inkSoft" />
        ) : (
          data.habits.map((habit) => <Tile key={habit.id} habit={habit} day={data.day} look={look} />)
        )}
      </FlexWidget>
      <PageButton written={data.pageWritten} look={look} />
    </Frame>
  )
}

type Props = { data: DaySnapshot; look: WidgetLook }

/**
 * The text column has no width of its own and takes what the lamp and the count leave, which keeps
 * the count at the right edge. With nothing due the count is an empty text instead of "0 of 0".
 */
const Head = ({ data: { pageWritten, streak, due, done }, look }: Props) => (
  <FlexWidget {...OPEN_APP} style={{ width: 'match_parent', flexDirection: 'row', alignItems: 'center', flexGap: 8 }}>
    <Lamp look={look} lit={pageWritten} size={26} />
    <FlexWidget style={{ ...SHARED, flexDirection: 'column' }}>
      <Line look={look} text={t('widget.today')} size={15} weight="bold" />
      <Line look={look} text={runWords(streak)} size={11.5} colour="inkSoft" />
    </FlexWidget>
    <Line
      look={look}
      text={due > 0 ? t('widget.habitsCount', { done, due }) : ''}
      size={11.5}
      weight="semibold"
      colour="inkFaint"
    />
  </FlexWidget>
)

/**
 * A run of 0 gets an invitation instead of a number, 1 the singular text, and 5 the plural one
 * with `n` = 5.
 */
function runWords(streak: number): string {
  if (streak <= 0) return t('widget.startToday')
  return t(streak === 1 ? 'widget.inARow_one' : 'widget.inARow_other', { n: streak })
}

/**
 * Zero due must be asked first: 0 of 0 would otherwise pass as all kept. With 6 due and 2 done it
 * tells of 4 to do.
 */
function habitsLeft({ due, done }: DaySnapshot): string {
  if (due === 0) return t('widget.noHabits')
  return due === done ? t('widget.allKept') : t('widget.toDo', { n: due - done })
}

type TileProps = { habit: DaySnapshot['habits'][number]; day: string; look: WidgetLook }

function Tile({ habit: { id, name, done }, day, look }: TileProps) {
  // The tap names the state to reach, not a switch to flip. Two taps on the same drawing of an
  // open habit both ask for `done: true`, so the second doesn't undo the first.
  const tap: WidgetClick = { clickAction: 'TICK', clickActionData: { day, habitId: id, done: !done } }
  return (
    <FlexWidget
      {...tap}
      accessibilityLabel={t(done ? 'habits.a11y.done' : 'habits.a11y.mark', { name })}
      style={{
        ...CENTRED,
        ...SHARED,
        height: 'match_parent',
        borderRadius: 12,
        paddingHorizontal: 4,
        backgroundColor: look.page,
      }}
    >
      <SvgWidget svg={tickSvg(look, done)} style={{ width: 22, height: 22 }} />
      <Line look={look} text={name} size={10.5} weight="semibold" colour={done ? 'inkFaint' : 'ink'} />
    </FlexWidget>
  )
}

/**
 * An unwritten page gets the amber button, a written one a quiet button in the sheet's colour. The
 * tap opens the same link in both cases.
 */
const PageButton = ({ written, look }: { written: boolean; look: WidgetLook }) => (
  <FlexWidget
    {...OPEN_PAGE}
    style={{
      ...CENTRED,
      width: 'match_parent',
      height: 34,
      borderRadius: 12,
      borderWidth: 1.5,
      borderColor: written ? look.lineStrong : look.ink,
      backgroundColor: written ? look.sheet : look.amber,
    }}
  >
    <Line
      look={look}
      text={t(written ? 'widget.openPage' : 'widget.writePage')}
      size={13}
      weight="bold"
      colour={written ? 'ink' : 'amberInk'}
    />
  </FlexWidget>
)
