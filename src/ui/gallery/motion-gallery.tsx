import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { PICTURES } from '@/ui/motion/art-pictures'
import { Sheet } from '@/ui/motion/bottom-sheet'
import { Burst, emojiShower } from '@/ui/motion/bursts'
import { CountUp } from '@/ui/motion/count-up'
import { CountdownRing } from '@/ui/motion/countdown-ring'
import { DoneLine } from '@/ui/motion/done-line'
import { type ArtKind, EmptyArt } from '@/ui/motion/empty-art'
import { Gliding } from '@/ui/motion/gliding'
import { Lamp, LampMark } from '@/ui/motion/lamp'
import { LaunchCurtain } from '@/ui/motion/launch-curtain'
import { HeartBurst, PressableScale, SkeletonFeed } from '@/ui/motion/press'
import { finishMoment, keptMoment, sealMoment } from '@/ui/motion/raise-moments'
import { Seal } from '@/ui/motion/seal'
import { toast } from '@/ui/motion/toast'
import { rise, stepBack, stepIn, vanish } from '@/ui/motion/tokens'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { LONG, nothing, Piece } from './frame'

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))
const KINDS = Object.keys(PICTURES) as ArtKind[]

export default function MotionGallery() {
  const { inkSoft } = useNotebook()
  return (
    <>
      <Sheets />
      <Toasts />
      <Moments />
      <Numbers />
      <Countdown />
      <Lamps />
      <Bursts />
      <Presets />
      <Piece name="Empty art" row>
        {KINDS.map((kind) => (
          <View key={kind} style={styles.art}>
            <EmptyArt kind={kind} />
            <Text style={{ color: inkSoft }}>{kind}</Text>
          </View>
        ))}
      </Piece>
      <Piece name="Skeletons">
        <SkeletonFeed count={2} />
      </Piece>
      <Curtain />
    </>
  )
}

type SheetKind = 'short' | 'long' | null

function Sheets() {
  const look = useNotebook()
  const [open, setOpen] = useState<SheetKind>(null)
  const [inner, setInner] = useState(false)
  const close = () => setOpen(null)
  const title = { fontSize: 18, lineHeight: 24, fontWeight: '700', color: look.ink } as const
  const words = { fontSize: 15, lineHeight: 21, color: look.inkSoft }
  return (
    <Piece name="Bottom sheet" row>
      <QuietButton label="Short sheet" onPress={() => setOpen('short')} />
      <QuietButton label="Long sheet" onPress={() => setOpen('long')} />
      <Sheet visible={open === 'short'} onClose={close} style={styles.sheet}>
        <Text role="heading" style={title}>
          A short one
        </Text>
        <Text style={words}>Drag it by its strip, tap beside it, go back, or press Escape.</Text>
        <PrintedButton label="Open another" onPress={() => setInner(true)} />
        <QuietButton label="Toast from here" onPress={() => toast.show({ text: "Couldn't save that." })} />
        <Sheet visible={inner} onClose={() => setInner(false)} label="The one above" style={styles.sheet}>
          <Text style={words}>Only this one closes.</Text>
        </Sheet>
      </Sheet>
      <Sheet visible={open === 'long'} onClose={close} style={styles.sheet}>
        <Text role="heading" style={title}>
          {LONG}
        </Text>
        {Array.from({ length: 30 }, (_, line) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines never move
          <Text key={line} style={words}>
            Line {line + 1}
          </Text>
        ))}
        <PrintedButton label="At the end" onPress={close} />
      </Sheet>
    </Piece>
  )
}

function Toasts() {
  const fails = () => wait(400).then(() => Promise.reject(new Error('no')))
  return (
    <Piece name="Toast" row>
      <QuietButton label="Plain toast" onPress={() => toast.show({ text: 'Pinned to the top' })} />
      <QuietButton label="With undo" onPress={() => toast.show({ text: 'Ticked.', undo: nothing })} />
      <QuietButton label="Undo that fails" onPress={() => toast.show({ text: 'Let go.', undo: fails })} />
      <QuietButton label="Long toast" onPress={() => toast.show({ text: `${LONG} ${LONG}`, undo: nothing })} />
    </Piece>
  )
}

function Moments() {
  const [id, setId] = useState(() => Math.random())
  const raise = (show: (id: string) => void) => () => {
    show(`gallery:${id}`)
    setId(Math.random())
  }
  return (
    <Piece name="Moments" row>
      <QuietButton label="Today's page" onPress={() => keptMoment.show({ days: 3 })} />
      <QuietButton
        label="A quarter"
        onPress={raise((next) =>
          sealMoment.show({
            id: next,
            value: 50,
            unit: '%',
            title: 'Halfway through Spanish',
            sub: 'Half is behind you.',
          }),
        )}
      />
      <QuietButton
        label="A best set"
        onPress={raise((next) => sealMoment.show({ id: next, value: 102.5, unit: 'kg', title: LONG, sub: LONG }))}
      />
      <QuietButton
        label="Finished"
        onPress={raise((next) => finishMoment.show({ kind: 'finished', id: next, title: 'Learn to swim' }))}
      />
      <QuietButton
        label="Let go of"
        onPress={raise((next) => finishMoment.show({ kind: 'letgo', id: next, title: 'Learn to swim' }))}
      />
    </Piece>
  )
}

function Numbers() {
  const look = useNotebook()
  const [value, setValue] = useState(12)
  const [done, setDone] = useState(true)
  return (
    <Piece name="Numbers and done line">
      <View style={styles.row}>
        <CountUp value={value * 97} style={{ fontSize: 28, lineHeight: 34, fontWeight: '700', color: look.ink }} />
        <QuietButton label="Count on" onPress={() => setValue(value + 1)} />
      </View>
      <View style={styles.row}>
        <Seal value={value} label="in a row" />
        <Seal value={1250} label="days" />
        <Seal value={0} label="done" mark="tick" />
        <Seal value={0} label="let go" mark="leaf" size={54} />
      </View>
      <DoneLine shown={done} onLink={nothing} />
      <QuietButton label="Do or undo" onPress={() => setDone(!done)} />
    </Piece>
  )
}

function Countdown() {
  const look = useNotebook()
  const [endsAt, setEndsAt] = useState<number | null>(null)
  const start = () => setEndsAt(endsAt === null ? Date.now() + 20_000 : null)
  return (
    <Piece name="Countdown ring" row>
      <CountdownRing total={30} left={20} endsAt={endsAt} label="Rest, 0:20 left">
        <Text style={{ color: look.ink, fontSize: 40, lineHeight: 50, fontWeight: '700' }}>0:20</Text>
      </CountdownRing>
      <CountdownRing size={110} total={30} left={0} endsAt={null} label="Time's up" />
      <QuietButton label={endsAt === null ? 'Start' : 'Stop'} onPress={start} />
    </Piece>
  )
}

function Lamps() {
  const [lit, setLit] = useState(true)
  const [swings, setSwings] = useState(0)
  return (
    <Piece name="Lamp" row>
      <LampMark size={16} />
      <LampMark />
      <LampMark size={48} />
      <Lamp size={96} lit={lit} swingKey={swings} />
      <Lamp size={96} lit={false} />
      <QuietButton label="Switch" onPress={() => setLit(!lit)} />
      <QuietButton label="Swing" onPress={() => setSwings(swings + 1)} />
    </Piece>
  )
}

function Bursts() {
  const look = useNotebook()
  const [count, setCount] = useState(0)
  const more = () => setCount(count + 1)
  const card = [styles.card, look.shadow, { backgroundColor: look.sheet }]
  return (
    <Piece name="Bursts" row>
      <PressableScale onPress={more} style={card}>
        <Text style={{ color: look.ink }}>Heart</Text>
        <HeartBurst trigger={count} />
      </PressableScale>
      <PressableScale onPress={more} style={card}>
        <Text style={{ color: look.ink }}>Burst</Text>
        <Burst trigger={count} size={34} />
      </PressableScale>
      <PressableScale onPress={() => emojiShower.show('🎉')} style={card}>
        <Text style={{ color: look.ink }}>Shower</Text>
      </PressableScale>
    </Piece>
  )
}

function Presets() {
  const look = useNotebook()
  const [round, setRound] = useState(1)
  const [forward, setForward] = useState(true)
  const go = (by: number) => {
    setForward(by > 0)
    setRound(round + by)
  }
  const row = [styles.line, { backgroundColor: look.sheet, borderColor: look.line }]
  return (
    <Piece name="Presets">
      <View style={styles.row}>
        <QuietButton label="Next step" onPress={() => go(1)} />
        <QuietButton label="Step back" onPress={() => go(-1)} />
      </View>
      <Animated.View key={`step${round}`} entering={forward ? stepIn() : stepBack()} style={row}>
        <Text style={{ color: look.ink }}>Step {round}</Text>
      </Animated.View>
      {[0, 1, 2, 3]
        .filter((place) => (place + round) % 4 !== 0)
        .map((place) => (
          <Gliding key={place} entering={rise(place)} exiting={vanish()} style={row}>
            <Text style={{ color: look.ink }}>Row {place + 1}</Text>
          </Gliding>
        ))}
    </Piece>
  )
}

function Curtain() {
  const [up, setUp] = useState(0)
  return (
    <Piece name="Launch curtain">
      <QuietButton label="Play the curtain" onPress={() => setUp(up + 1)} />
      {up > 0 && (
        <View style={styles.window}>
          <LaunchCurtain key={up} ready />
        </View>
      )}
    </Piece>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 14 },
  art: { alignItems: 'center', width: 160 },
  sheet: { gap: 14 },
  card: { width: 100, height: 72, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
  line: { padding: 14, borderWidth: 1, borderRadius: 12 },
  window: { height: 600, borderRadius: 24, overflow: 'hidden' },
})
