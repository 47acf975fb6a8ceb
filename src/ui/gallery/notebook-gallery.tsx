import { useState } from 'react'
import { View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import {
  BackButton,
  Card,
  CardHead,
  Chip,
  DidIt,
  HeaderAction,
  Highlighted,
  InkAction,
  MenuButton,
  PageHeader,
  PlanTag,
  PrintedButton,
  ProgressBar,
  QuietButton,
  StatRow,
  StatTile,
  SwitchRow,
  Tag,
  TickBox,
  type TickState,
  TodayCard,
} from '@/ui/notebook-kit'
import { LONG, nothing, Piece, RTL } from './frame'

export function NotebookGallery() {
  return (
    <>
      <Buttons />
      <Piece name="Header buttons" row>
        <BackButton onPress={nothing} />
        <MenuButton />
        <HeaderAction icon="add" label="New" onPress={nothing} />
        <HeaderAction icon="create-outline" label="Write" showLabel onPress={nothing} />
        <HeaderAction disabled icon="search" label="Search" onPress={nothing} />
      </Piece>
      <Chips />
      <Did />
      <Ticks />
      <Switches />
      <Cards />
      <OnToday />
      <Piece name="Stat tiles">
        <StatRow>
          <StatTile label="Current streak" value={12} mark="🔥" />
          <StatTile label="Kept" value={86} unit="%" />
          <StatTile label="This month" value={1240} sub="pages" />
        </StatRow>
      </Piece>
      <Headers />
      <Moving />
    </>
  )
}

function Buttons() {
  const [busy, setBusy] = useState(false)
  const work = () => {
    setBusy(true)
    setTimeout(() => setBusy(false), 1500)
  }
  return (
    <>
      <Piece name="Printed button" row>
        <PrintedButton label="Save the day" icon="checkmark" loading={busy} onPress={work} />
        <PrintedButton label="Save" loading onPress={nothing} />
        <PrintedButton label="Save" disabled onPress={nothing} />
        <PrintedButton small label="Add" icon="add" onPress={nothing} />
        <PrintedButton small label="Add" loading onPress={nothing} />
        <PrintedButton small label="Add" icon="add" disabled onPress={nothing} />
        <PrintedButton label={LONG} icon="book-outline" onPress={nothing} />
      </Piece>
      <Piece name="Printed button, as wide as its row">
        <PrintedButton label="Continue" onPress={nothing} style={{ alignSelf: 'stretch' }} />
      </Piece>
      <Piece name="Quiet button" row>
        <QuietButton label="Not now" onPress={nothing} />
        <QuietButton label="Edit" icon="create-outline" onPress={nothing} />
        <QuietButton label="Leave circle" tone="danger" icon="exit-outline" onPress={nothing} />
        <QuietButton label="Not now" disabled onPress={nothing} />
        <QuietButton label={LONG} onPress={nothing} />
      </Piece>
      <Piece name="Ink action" row>
        <InkAction label="Open" busy={busy} onPress={work} />
        <InkAction label="Join" disabled onPress={nothing} />
        <InkAction label={LONG} onPress={nothing} />
      </Piece>
    </>
  )
}

const MOODS = ['Calm', 'Tired', 'Proud', 'Restless']

function Chips() {
  const [mood, setMood] = useState('Calm')
  return (
    <>
      <Piece name="Chip" row>
        {MOODS.map((name) => (
          <Chip key={name} label={name} selected={name === mood} onPress={() => setMood(name)} />
        ))}
        <Chip label="With icon" icon="leaf-outline" selected={mood === 'Leaf'} onPress={() => setMood('Leaf')} />
        <Chip label="Only a label" />
        <Chip count={12} label="Counted" onPress={nothing} />
        <Chip opens label="Opens a choice" onPress={nothing} />
        <Chip disabled label="Not now" onPress={nothing} />
        <Chip saving label="Being written" onPress={nothing} />
      </Piece>
      <Piece name="Small chip" row>
        {MOODS.map((name) => (
          <Chip key={name} small label={name} selected={name === mood} onPress={() => setMood(name)} />
        ))}
        <Chip small label={LONG} icon="leaf-outline" onPress={nothing} />
      </Piece>
    </>
  )
}

const NEXT: Record<TickState, TickState> = { todo: 'done', done: 'todo', skipped: 'todo' }

function Did() {
  const [states, setStates] = useState<Record<string, TickState>>({ mark: 'done', words: 'done', ring: 'done' })
  const it = (name: string) => ({ state: states[name] ?? 'todo', label: name, onPress: () => write(name) })
  const write = async (name: string) => {
    await new Promise((answer) => setTimeout(answer, 400))
    setStates((now) => ({ ...now, [name]: NEXT[now[name] ?? 'todo'] }))
    return true
  }
  return (
    <>
      <Piece name="Did it: a mark, a ring in a habit's colour" row>
        <DidIt {...it('open')} />
        <DidIt {...it('mark')} />
        <DidIt state="skipped" label="Skipped" onPress={nothing} />
        <DidIt {...it('open ring')} ring={{ color: '#4E8FD0', size: 42 }} />
        <DidIt {...it('ring')} ring={{ color: '#4E8FD0', size: 42 }} />
        <DidIt state="skipped" label="Skipped" ring={{ color: '#4E8FD0', size: 42 }} onPress={nothing} />
        <DidIt state="todo" label="Three glasses" ring={{ color: '#4E8FD0', size: 42, count: 3 }} onPress={nothing} />
      </Piece>
      <Piece name="Did it: with the feature's words" row>
        <DidIt {...it('main')} main words={it('main').state === 'done' ? 'Done today' : 'I did it today'} />
        <DidIt {...it('plain')} words="I did it" />
        <DidIt {...it('words')} words="Kept" />
        <DidIt opens state="todo" words="Log today" onPress={nothing} />
        <DidIt {...it('long')} words={LONG} />
      </Piece>
    </>
  )
}

function Ticks() {
  const look = useNotebook()
  const [states, setStates] = useState<TickState[]>(['todo', 'done', 'skipped'])
  const set = (place: number, state: TickState) => setStates(states.map((old, at) => (at === place ? state : old)))
  return (
    <Piece name="Tick box (hold to skip)" row>
      {states.map((state, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the boxes keep their places
        <View key={place} style={{ flexDirection: 'row', alignItems: 'center', gap: 10 }}>
          <TickBox
            state={state}
            label={`Box ${place + 1}`}
            onPress={() => set(place, NEXT[state])}
            onLongPress={() => set(place, 'skipped')}
          />
          <Text style={face(look, 'regular', 15)}>{state}</Text>
        </View>
      ))}
      <TickBox state="todo" label="Being written" waiting onPress={nothing} />
    </Piece>
  )
}

function Switches() {
  const [on, setOn] = useState(true)
  return (
    <Piece name="Switch row">
      <Card>
        <SwitchRow title="Quiet hours" line="Nothing from 10 PM to 8 AM." value={on} onChange={setOn} />
        <SwitchRow title={LONG} value={!on} onChange={() => setOn(!on)} />
        <SwitchRow disabled title="Not here" value={false} onChange={nothing} />
      </Card>
    </Piece>
  )
}

function Cards() {
  const look = useNotebook()
  const text = face(look, 'regular', 15, { lineHeight: 21 })
  return (
    <Piece name="Card">
      <View>
        <Card>
          <CardHead title="Habits" right="3 of 5" onPress={nothing} />
          <Text style={text}>A card holds one subject, and its head names it.</Text>
        </Card>
        <Card ruled>
          <CardHead title="Today's page" />
          <Text style={[text, { lineHeight: 26 }]}>
            Walked to the harbour before breakfast. The fog lifted just as the first ferry left, and for a minute nobody
            on the quay said a word.
          </Text>
        </Card>
        <Card>
          <CardHead alone title={LONG} right="12 days" onPress={nothing} />
        </Card>
      </View>
    </Piece>
  )
}

function OnToday() {
  const look = useNotebook()
  const [done, setDone] = useState(['Call the dentist'])
  const rows = ['Call the dentist', 'Water the plants', 'Pick up the parcel', 'Write to Sara', 'Sweep the stairs']
  return (
    <Piece name="Today card">
      <TodayCard
        ruled
        title="One line a row"
        right={`${done.length} of ${rows.length}`}
        onPress={nothing}
        rows={rows.map((name) => ({
          key: name,
          done: done.includes(name),
          row: (
            <View style={{ minHeight: 40, flexDirection: 'row', alignItems: 'center', gap: 12 }}>
              <Text style={face(look, 'medium', 15, { flex: 1 })}>{name}</Text>
              <DidIt
                state={done.includes(name) ? 'done' : 'todo'}
                label={name}
                onPress={() => setDone(done.includes(name) ? done.filter((one) => one !== name) : [...done, name])}
              />
            </View>
          ),
        }))}
      />
    </Piece>
  )
}

function Headers() {
  return (
    <Piece name="Page header">
      <View style={{ marginHorizontal: -18 }}>
        <PageHeader
          title="Habits"
          eyebrow="Tuesday, 12 May"
          right={<HeaderAction icon="add" label="New habit" onPress={nothing} />}
          onBack={nothing}
        />
        <PageHeader title={LONG} eyebrow={LONG} onBack={nothing} />
        <PageHeader title={RTL} onBack={nothing} />
      </View>
    </Piece>
  )
}

const STEPS = [20, 80, 150, -5, 42]

function Moving() {
  const [step, setStep] = useState(0)
  const pct = STEPS[step % STEPS.length] ?? 0
  return (
    <>
      <Piece name="Highlighted">
        <Highlighted text={step % 2 ? 'Maria Fernanda' : 'Amina'} size={27} />
        <Highlighted text={RTL} size={27} />
        <Highlighted text={LONG} size={20} />
      </Piece>
      <Piece name="Plan tag and progress">
        <View style={{ flexDirection: 'row', gap: 8 }}>
          <PlanTag text={`Run 10 km · ${pct}%`} onPress={nothing} />
          <PlanTag text={LONG} />
          <Tag text="BOT" />
        </View>
        <ProgressBar pct={pct} />
        <ProgressBar pct={pct} height={10} />
        <ProgressBar pct={0} />
        <QuietButton label="Move on" icon="play-forward-outline" onPress={() => setStep(step + 1)} />
      </Piece>
    </>
  )
}
