import { Fragment, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { mondayOf } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { loadWeekSteps, weekStepsAvailable } from '@/features/week-steps/steps-store'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding, Sheet } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'
import { go, goToTab, LinkText, SheetTitle } from '@/ui/screen-kit'

type Goal = 'plan' | 'vision'
type RungProps = { name: string; about: string; link?: { label: string; path: string } }

const rungsOf = (goal: Goal): RungProps[] => [
  goal === 'plan'
    ? { name: 'ladder.plan', about: 'ladder.plan.about', link: { label: 'ladder.goVisions', path: '/teams' } }
    : { name: 'ladder.vision', about: 'ladder.vision.about', link: { label: 'ladder.goPlans', path: '/plans' } },
  { name: 'ladder.week', about: 'ladder.week.about' },
  { name: 'ladder.today', about: 'ladder.today.about', link: { label: 'ladder.goToday', path: '/' } },
]

/** The way from a big goal to today, once there are steps to speak of. */
export function LadderWhenReady({ goal }: { goal: Goal }) {
  const uid = useUserId()
  const today = useToday()
  const known = weekStepsAvailable()
  const { data } = useLoad(
    known ? null : uid && `ladder:${uid}`,
    () => loadWeekSteps(uid, [mondayOf(today)]),
    [],
    'ladder',
  )
  return known || data?.state === 'ready' ? <GoalLadder goal={goal} /> : null
}

export const VisionLadder = () => <LadderWhenReady goal="vision" />

/** Names the three rungs in a line, and explains them in a sheet. */
export function GoalLadder({ goal }: { goal: Goal }) {
  const look = useNotebook()
  const tr = useT()
  const [open, setOpen] = useState(false)
  const rungs = rungsOf(goal)
  const names = rungs.map(({ name }) => tr(name))
  return (
    <>
      <Gliding>
        <Pressable
          role="button"
          aria-label={`${names.join(', ')}. ${tr('ladder.title')}`}
          onPress={() => {
            tap()
            setOpen(true)
          }}
          style={({ pressed }) => [styles.line, pressed && styles.pressed]}
        >
          {names.map((name, place) => (
            <Fragment key={name}>
              {place > 0 && <Icon name="chevron-forward" size={12} color={look.inkFaint} />}
              <Text
                style={face(look, place === 0 ? 'semibold' : 'regular', 13.5, {
                  lineHeight: 19,
                  color: place === 0 ? look.ink : look.inkSoft,
                })}
              >
                {name}
              </Text>
            </Fragment>
          ))}
          <Icon name="information-circle-outline" size={16} color={look.inkSoft} />
        </Pressable>
      </Gliding>
      <Sheet visible={open} onClose={() => setOpen(false)}>
        <Text style={kicker(look)}>{tr('ladder.kicker')}</Text>
        <SheetTitle text={tr('ladder.title')} />
        {rungs.map((rung, place) => (
          <Rung key={rung.name} {...rung} n={place + 1} onLeave={() => setOpen(false)} />
        ))}
      </Sheet>
    </>
  )
}

function Rung({ n, name, about, link, onLeave }: RungProps & { n: number; onLeave: () => void }) {
  const look = useNotebook()
  const tr = useT()
  const follow = (path: string) => () => {
    onLeave()
    if (path === '/') goToTab(path)
    else go(path)
  }
  return (
    <View style={styles.rung}>
      <View style={[styles.number, { borderColor: look.lineStrong }]}>
        <Text style={face(look, 'bold', 13, { lineHeight: 17 })}>{n}</Text>
      </View>
      <View style={styles.words}>
        <Text style={face(look, 'bold', 15.5, { lineHeight: 21 })}>{tr(name)}</Text>
        <Text style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })}>{tr(about)}</Text>
        {link && hasPath(link.path) && (
          <LinkText label={tr(link.label)} onPress={follow(link.path)} style={styles.link} />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: 6,
    minHeight: 44,
    marginBottom: 4,
  },
  pressed: { opacity: 0.7 },
  rung: { flexDirection: 'row', gap: 12, marginTop: 20 },
  number: { width: 28, height: 28, borderRadius: 14, borderWidth: 1, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, gap: 2, paddingTop: 3 },
  link: { marginTop: 8 },
})
