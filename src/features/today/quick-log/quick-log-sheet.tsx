import { type ComponentRef, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { anyTable } from '@/core/data/backend'
import { hasAnswered } from '@/core/data/changed'
import { keepCopy, readCopy } from '@/core/data/copies'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { hasPath } from '@/core/paths'
import { CheckinSheet } from '@/features/moods/checkin-sheet'
import type { CheckinRow } from '@/features/moods/checkin-store'
import { MoodGrid } from '@/features/moods/mood-grid'
import type { Mood } from '@/features/moods/mood-rules'
import { hearNext } from '@/platform/ear'
import { usePageFrame } from '@/platform/page-frame'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion/bottom-sheet'
import { PressableScale } from '@/ui/motion/press'
import { toast } from '@/ui/motion/toast'
import { go } from '@/ui/screen/navigation'
import { LinkText, SheetTitle } from '@/ui/screen/words'
import { type QuickLogShortcut, SHORTCUTS } from './shortcuts'

/** One sheet goes down before the next comes up. */
const NEXT_SHEET_MS = 260
/** While the sheet comes up nobody has aimed at a tile. */
const COMING_UP_MS = 300
/** Whoever sees them for the first time reads them for longer. */
const FIRST_MS = 2000
const TABLES = [...new Set(SHORTCUTS.flatMap(({ table }) => table ?? []))]
const KEPT = 'quick:tables'
/** On a narrower phone the longest word needs the room of the icon's box. */
const ROOM_FOR_BOXES = 360
/** There is room for "check-in" on one line. */
const UNBROKEN_HYPHEN = '-\u2060'

type Props = {
  uid: string
  visible: boolean
  /** Counts the openings: each begins at the shortcuts. */
  openings: number
  onClose: () => void
  onCheckin: (row: CheckinRow) => void
}

/** The short ways to the app's usual logs. */
export default function QuickLogSheet({ uid, visible, openings, onClose, onCheckin }: Props) {
  const tr = useT()
  const tables = useTables(uid, visible)
  const [moodsFor, setMoodsFor] = useState(0)
  const [mood, setMood] = useState<Mood | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  const choose = ({ href }: QuickLogShortcut) => {
    tap()
    if (!href) {
      setMoodsFor(openings)
      return
    }
    onClose()
    go(href)
  }
  const pick = (picked: Mood) => {
    onClose()
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setMood(picked), NEXT_SHEET_MS)
  }

  const onMoods = moodsFor === openings
  const shown = SHORTCUTS.filter(({ href, table }) => (!href || hasPath(href)) && (!table || tables.has(table)))
  return (
    <>
      <Sheet visible={visible} onClose={onClose}>
        <Heading small={tr('quick.kicker')} title={tr(onMoods ? 'quick.mood' : 'quick.title')} />
        {onMoods ? (
          <>
            <MoodGrid onPick={pick} delay={180} />
            <LinkText label={tr('quick.back')} icon="chevron-back" onPress={() => setMoodsFor(0)} style={styles.back} />
          </>
        ) : (
          <View style={styles.tiles}>
            {shown.map((shortcut) => (
              <Tile key={shortcut.key} label={tr(shortcut.key)} icon={shortcut.icon} onPress={() => choose(shortcut)} />
            ))}
          </View>
        )}
      </Sheet>
      <CheckinSheet
        uid={uid}
        mood={mood}
        onClose={() => setMood(null)}
        onSaved={(row) => {
          onCheckin(row)
          toast.show({ text: tr('quick.moodSaved') })
        }}
      />
    </>
  )
}

/**
 * The tables that have answered, on this phone or since the app runs. One that does so only when the sheet is up waits for the
 * next opening: its tile would push the others from under the finger.
 */
function useTables(uid: string, visible: boolean): ReadonlySet<string> {
  const [tables, setTables] = useState<ReadonlySet<string>>(new Set())
  useEffect(() => {
    if (!visible) return
    let open = true
    const opened = Date.now()
    const show = (more: readonly string[]) => open && setTables((known) => new Set([...known, ...more]))
    show(TABLES.filter(hasAnswered))
    const begin = async () => {
      const copy = await readCopy<string[]>(uid, KEPT)
      const kept = copy?.value ?? []
      show(kept)
      await Promise.all(TABLES.map((table) => hasAnswered(table) || anyTable(table).select('*').limit(0)))
      const all = TABLES.filter((table) => kept.includes(table) || hasAnswered(table))
      if (Date.now() - opened < (copy ? COMING_UP_MS : FIRST_MS)) show(all)
      await keepCopy(uid, KEPT, all)
    }
    void begin()
    return () => {
      open = false
    }
  }, [uid, visible])
  return tables
}

function Heading({ small, title }: { small: string; title: string }) {
  const look = useNotebook()
  const words = useRef<ComponentRef<typeof Text>>(null)
  const heard = useRef(title)
  // What was pressed has gone with the other choices.
  useEffect(() => {
    if (heard.current !== title) hearNext(words.current)
    heard.current = title
  }, [title])
  return (
    <View style={styles.heading}>
      <Text style={kicker(look)}>{small}</Text>
      <SheetTitle ref={words} text={title} />
    </View>
  )
}

type TileProps = { label: string; icon: QuickLogShortcut['icon']; onPress: () => void }

function Tile({ label, icon, onPress }: TileProps) {
  const look = useNotebook()
  const boxed = usePageFrame().width >= ROOM_FOR_BOXES
  return (
    <PressableScale
      aria-label={label}
      onPress={onPress}
      style={[styles.tile, { backgroundColor: look.page, borderColor: look.line }]}
    >
      <View style={boxed && [styles.glyph, { backgroundColor: look.sheet, borderColor: look.line }]}>
        <Icon name={icon} size={18} color={look.ink} />
      </View>
      <Text maxFontSizeMultiplier={1.15} style={face(look, 'semibold', 14, { flex: 1, lineHeight: 18 })}>
        {label.replaceAll('-', UNBROKEN_HYPHEN)}
      </Text>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  heading: { gap: 4, marginBottom: 14 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    flexBasis: '45%',
    maxWidth: '48.6%',
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 58,
    padding: 8,
    borderWidth: 1,
    borderRadius: 14,
  },
  glyph: {
    width: 36,
    height: 36,
    borderRadius: 11,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  back: { marginTop: 14 },
})
