import { useState } from 'react'
import { View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { monthOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card } from '@/ui/notebook-kit'
import {
  Chip,
  DayChips,
  DayMover,
  ErrorLine,
  Field,
  HeaderButton,
  LinkText,
  MonthGrid,
  MonthMover,
  Mover,
  Note,
  ScreenHeader,
  ScrollRow,
  SectionLabel,
  Segments,
  Stepper,
  TextBox,
  TimeChoice,
  type WeekMark,
  WeekMarks,
} from '@/ui/screen-kit'
import { LONG, nothing, Piece } from './frame'

const week = (marks: WeekMark['mark'][], today: number): WeekMark[] =>
  marks.map((mark, day) => ({ date: `2026-05-${10 + day}`, isToday: day === today, mark }))

const WHO = [
  { key: 'private', label: 'Invite only' },
  { key: 'public', label: 'Anyone can find it' },
] as const
const WEATHER = ['Clear', 'Cloudy', 'Rain', 'Snow', 'Wind', 'Fog', 'Storm', 'Hot', 'Cold']

function Choices() {
  const [who, setWho] = useState<'private' | 'public'>('private')
  const [hour, setHour] = useState(21)
  const [minute, setMinute] = useState(0)
  const [sky, setSky] = useState('Storm')
  return (
    <>
      <Piece name="Segments">
        <Segments label="Who can join" options={WHO} chosen={who} onChoose={setWho} />
        <Segments tabs options={WHO} chosen={who} onChoose={setWho} />
        <Segments disabled options={WHO} chosen={who} onChoose={setWho} />
      </Piece>
      <Piece name="Time">
        <TimeChoice label="Time" edge={18} hour={hour} onHour={setHour} minute={minute} onMinute={setMinute} />
      </Piece>
      <Piece name="Sideways row">
        <ScrollRow edge={18} chosen={WEATHER.indexOf(sky)}>
          {WEATHER.map((name) => (
            <Chip key={name} label={name} selected={name === sky} onPress={() => setSky(name)} />
          ))}
        </ScrollRow>
      </Piece>
    </>
  )
}

function Movers() {
  const today = useToday()
  const [day, setDay] = useState(today)
  const [pages, setPages] = useState(1)
  return (
    <Piece name="Movers and steppers">
      <DayMover value={day} max={today} onChange={setDay} />
      <Mover text={LONG} back="Back" onBack={nothing} canBack={false} forward="On" onForward={nothing} />
      <Stepper
        text={pages === 1 ? '1 page' : `${pages} pages`}
        less="One page less"
        canLess={pages > 0}
        onLess={() => setPages(pages - 1)}
        more="One page more"
        onMore={() => setPages(pages + 1)}
      />
    </Piece>
  )
}

function Month() {
  const look = useNotebook()
  const today = useToday()
  const [month, setMonth] = useState(monthOf(today))
  const [chosen, setChosen] = useState(today)
  const dot = (day: string) =>
    Number(day.slice(8)) % 3 === 0 && (
      <View
        style={{ width: 5, height: 5, borderRadius: 3, backgroundColor: day === chosen ? look.page : look.amber }}
      />
    )
  return (
    <Piece name="Month">
      <Card>
        <MonthMover value={month} max={monthOf(today)} onChange={setMonth} />
        <MonthGrid month={month} today={today} last={today} chosen={chosen} onPick={setChosen} under={dot} />
      </Card>
    </Piece>
  )
}

export function ScreenGallery() {
  const look = useNotebook()
  const [days, setDays] = useState([1, 3, 5])
  const [open, setOpen] = useState(true)
  return (
    <>
      <Piece name="Screen header">
        <View style={{ marginHorizontal: -18 }}>
          <ScreenHeader
            title="Evening"
            over="Routine"
            right={<HeaderButton label="Edit" icon="create-outline" onPress={nothing} />}
            onBack={nothing}
          />
        </View>
      </Piece>
      <Piece name="Weekdays">
        <DayChips value={days} onChange={setDays} />
        <DayChips value={[]} onChange={setDays} everyLabel="Whenever the routine runs" />
        <DayChips disabled value={[2]} onChange={setDays} />
      </Piece>
      <Choices />
      <Movers />
      <Month />
      <Piece name="Week marks" row>
        <WeekMarks labels marks={week(['done', 'some', 'off', 'none', 'none', 'future', 'future'], 4)} />
        <WeekMarks marks={week(['done', 'done', 'done', 'some', 'off', 'future', 'future'], 3)} />
      </Piece>
      <Piece name="Section label">
        <View>
          <SectionLabel text="Steps" right="4" />
          <SectionLabel text="History" right="Best 12" onPress={nothing} />
          <SectionLabel text={LONG} onPress={nothing} />
        </View>
      </Piece>
      <Piece name="Link text" row>
        <LinkText label="Add a step" icon="add" onPress={nothing} />
        <LinkText label="Not today" tone="quiet" onPress={nothing} />
        <LinkText disabled label="Not now" icon="add" onPress={nothing} />
        <LinkText label={LONG} icon="arrow-forward" onPress={nothing} />
      </Piece>
      <Piece name="Field">
        <View>
          <Field label="Title" placeholder="What is it called?" hint="You can change it later." />
          <Field label="Title" defaultValue="Morning pages" />
          <Field label="Notes" multiline defaultValue="Three pages by hand, before anything else." />
          <ErrorLine text="Give it a title first." />
          <TextBox placeholder="Find a name" />
        </View>
      </Piece>
      <Piece name="Note">
        <View>
          {open && (
            <Note title="Steps can wait" onDismiss={() => setOpen(false)}>
              <Text style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
                Skip a step and it comes back tomorrow, without breaking your run.
              </Text>
            </Note>
          )}
          <Note title={LONG} />
        </View>
      </Piece>
    </>
  )
}
