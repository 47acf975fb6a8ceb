import { useState } from 'react'
import { View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { monthOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, QuietButton } from '@/ui/notebook-kit'
import {
  Chip,
  ChoiceBox,
  DayChips,
  DayMover,
  Dialog,
  ErrorLine,
  Field,
  HeaderButton,
  LinkText,
  MonthGrid,
  MonthMover,
  Mover,
  Note,
  OtherVersion,
  ScreenHeader,
  ScrollRow,
  SearchField,
  SectionLabel,
  Segments,
  Soft,
  Stepper,
  TextBox,
  TimeChoice,
  UndoLine,
  type WeekMark,
  WeekMarks,
} from '@/ui/screen-kit'
import { FormGallery } from './form-gallery'
import { LONG, nothing, Piece } from './frame'

const week = (marks: WeekMark['mark'][], today: number): WeekMark[] =>
  marks.map((mark, day) => ({ date: `2026-05-${10 + day}`, isToday: day === today, mark }))

const WHO = [
  { key: 'private', label: 'Invite only' },
  { key: 'public', label: 'Anyone can find it' },
] as const
const WEATHER = ['Clear', 'Cloudy', 'Rain', 'Snow', 'Wind', 'Fog', 'Storm', 'Hot', 'Cold']

function Searches() {
  const [query, setQuery] = useState('Ami')
  return (
    <Piece name="Search field">
      <SearchField value={query} onChangeText={setQuery} placeholder="Search by name or @handle" />
      <SearchField busy value={query} onChangeText={setQuery} placeholder="Search by name or @handle" />
      <Card>
        <SearchField small value={query} onChangeText={setQuery} placeholder={LONG} />
      </Card>
    </Piece>
  )
}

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

function Dialogs() {
  const [open, setOpen] = useState('')
  const [name, setName] = useState('Family')
  const [tries, setTries] = useState(0)
  const [busy, setBusy] = useState(false)
  const close = () => setOpen('')
  const fail = () => {
    setBusy(true)
    setTimeout(() => {
      setBusy(false)
      setTries(tries + 1)
    }, 1500)
  }
  return (
    <Piece name="Dialog" row>
      <QuietButton label="Ask" tone="danger" onPress={() => setOpen('leave')} />
      <QuietButton label="Rename" onPress={() => setOpen('rename')} />
      <QuietButton label="Tell" onPress={() => setOpen('tell')} />
      <QuietButton label="Busy" loading onPress={nothing} />
      <Dialog
        visible={open === 'leave'}
        onClose={close}
        title="Leave this circle?"
        text="You will lose access to its messages, goals and daily questions. Anyone else in it keeps theirs."
        error={tries > 0 ? "Couldn't leave right now. Check your connection and try again." : null}
        danger
        action="Leave"
        busy={busy}
        onAction={fail}
      />
      <Dialog
        visible={open === 'rename'}
        onClose={close}
        title="Rename circle"
        action="Save"
        disabled={name.trim() === ''}
        onAction={close}
      >
        <TextBox autoFocus aria-label="Name" value={name} onChangeText={setName} />
      </Dialog>
      <Dialog visible={open === 'tell'} onClose={close} title="Name did not save" text={LONG} cancel="Got it" />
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
      <Searches />
      <Choices />
      <Movers />
      <Month />
      <Dialogs />
      <Piece name="Week marks" row>
        <WeekMarks labels marks={week(['done', 'some', 'off', 'none', 'none', 'future', 'future'], 4)} />
        <WeekMarks marks={week(['done', 'done', 'done', 'some', 'off', 'future', 'future'], 3)} />
      </Piece>
      <Piece name="Section label">
        <View>
          <SectionLabel text="Steps" right="4" />
          <SectionLabel text="History" right="Best 12" onPress={nothing} />
          <SectionLabel text="From earlier" right="Show" open={false} onPress={nothing} />
          <SectionLabel text={LONG} onPress={nothing} />
        </View>
      </Piece>
      <Piece name="Soft sentence">
        <Soft text="Those days stay neutral and their reminders stop. Nothing is reset." />
        <Soft size={13} text={LONG} />
      </Piece>
      <Piece name="Link text" row>
        <LinkText label="Add a step" icon="add" onPress={nothing} />
        <LinkText label="Not today" tone="quiet" onPress={nothing} />
        <LinkText disabled label="Not now" icon="add" onPress={nothing} />
        <LinkText label={LONG} icon="arrow-forward" onPress={nothing} />
      </Piece>
      <Piece name="Other version">
        <OtherVersion
          form={{ value: { note: 'Cold, but out' }, ready: true, elsewhere: { note: 'Rain all day' }, settle: nothing }}
          action={{ say: nothing }}
          says={{ note: true }}
        />
      </Piece>
      <Piece name="Choice box">
        <ChoiceBox icon="cloud-offline-outline" text="Not saved. Your writing is safe on this phone. Try again." />
        <ChoiceBox
          text={LONG}
          choices={[
            { label: 'Use this one', onPress: nothing },
            { label: LONG, onPress: nothing },
          ]}
        >
          <Soft text="Rain all day" />
        </ChoiceBox>
      </Piece>
      <Piece name="Undo line">
        <UndoLine text="Saved to lunch: Soup." onUndo={nothing} />
        <UndoLine text={LONG} onUndo={nothing} />
        <UndoLine text="Taken back." onUndo={null} />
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
      <FormGallery />
    </>
  )
}
