/*
 * Draws the foot of the editor: the length of the piece, its mood, its visibility, the Share
 * button, and for a published piece a line on who reads it. It holds no state and works everything
 * out from the editor and its state on each render. Presses either ask the caller for a sheet
 * through onSheet or publish straight away through editor.save. As long as the reach isn't known,
 * the words from UNKNOWN replace both the visibility and the readers, so that no readers are named
 * on a guess.
 */
import { StyleSheet, View } from 'react-native'
import type { IconName } from '@/core/icon-name'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { moodEmoji } from '@/features/moods/mood-rules'
import { useFontScale } from '@/platform/text-size'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import type { Circle } from '../pieces-store'
import { readingMinutes, sharedWithLabel, VISIBILITIES, wordsLabel } from '../writing-rules'
import type { PieceEditor } from './piece-editor'
import type { PieceState, Reach } from './piece-state'
import type { OpenSheet } from './sheets'

type Props = {
  editor: PieceEditor
  state: PieceState
  /** Null until they are known: nothing goes to all of them in place of the few that are picked. */
  circles: Circle[] | null
  /**
   * Called with 'mood', 'visibility' or 'circles'. The sheets themselves are the caller's to show.
   */
  onSheet: (sheet: OpenSheet) => void
}

/** What stands in the place of its readers as long as nobody can tell who they are. */
const UNKNOWN: Record<Exclude<Reach, 'known'>, { icon: IconName; label: string; line: string }> = {
  opening: { icon: 'hourglass-outline', label: 'Sharing…', line: 'It shows here in a moment who can read this.' },
  closing: { icon: 'hourglass-outline', label: 'Making private…', line: 'Others may read this until it is private.' },
  unsure: { icon: 'help-circle-outline', label: 'May be shared', line: "We can't tell who can read this." },
}

/** How long the piece is, how it feels and who reads it. */
export function Footer({ editor, state, circles, onSheet }: Props) {
  const look = useNotebook()
  const { words, mood, visibility, reach, piece, busy } = state
  // Two short lines beside the buttons, or one above them where letters are large.
  const flexBasis = 72 * useFontScale()
  // Closed goes before everything else about readers: the chip then reads as private and can't be
  // pressed, and Share is gone.
  const closed = editor.isClosed()
  const minutes = readingMinutes(words)
  // Null means that the readers can be named. A closed piece gets there without a look at its
  // reach.
  const unknown = closed || reach === 'known' ? null : UNKNOWN[reach]
  const { icon, label } = unknown ?? VISIBILITIES[closed ? 'private' : visibility]
  // Publishes at once only where there is nothing to pick: the piece is public, or the person is
  // known to be in no circle. While `circles` is null, `circles?.length` is undefined and not 0,
  // so the sheet opens and nothing goes out.
  const share = () =>
    visibility === 'public' || circles?.length === 0 ? void editor.save({ publish: true }) : onSheet('circles')
  // Readers can be changed here only for a piece meant for circles, and only with at least one
  // circle loaded. Otherwise the line below is plain text without a role or a press.
  const canPick = visibility === 'circles' && !!circles?.length
  // The length is left out on a hard day. Share shows until the piece has been published, and is
  // disabled without words or while the editor is busy, so a second press can't start another
  // save. The line about readers takes its place once `published_at` is set.
  return (
    <View style={styles.foot}>
      <View style={styles.row}>
        {!piece?.hard_day && (
          <Text style={face(look, 'regular', 13, { ...styles.words, flexBasis, color: look.inkSoft, lineHeight: 18 })}>
            {words === 0 ? 'no words yet' : wordsLabel(words)}
            {minutes !== null && ` · ${minutes}\u00a0min\u00a0read`}
          </Text>
        )}
        <View style={styles.controls}>
          <Pressable
            role="button"
            aria-label="How does it feel?"
            hitSlop={5}
            onPress={() => {
              tap()
              onSheet('mood')
            }}
            style={[styles.mood, { borderColor: look.lineStrong, backgroundColor: look.sheet }]}
          >
            {moodEmoji(mood) ? (
              <Text allowFontScaling={false} style={styles.emoji}>
                {moodEmoji(mood)}
              </Text>
            ) : (
              <Icon name="happy-outline" size={18} color={look.inkSoft} />
            )}
          </Pressable>
          <Chip oneLine icon={icon} label={label} onPress={closed ? undefined : () => onSheet('visibility')} />
          {!closed && !piece?.published_at && (
            <PrintedButton small label="Share" disabled={words === 0 || busy !== null} onPress={share} />
          )}
        </View>
      </View>
      {!!piece?.published_at && (
        <Pressable
          role={canPick ? 'button' : undefined}
          disabled={!canPick}
          onPress={() => {
            tap()
            onSheet('circles')
          }}
          style={styles.shared}
        >
          <Icon name={icon} size={15} color={look.inkSoft} />
          <Text numberOfLines={2} style={face(look, 'regular', 13, { flex: 1, color: look.inkSoft, lineHeight: 18 })}>
            {unknown?.line ?? readersLine(state, circles)}
          </Text>
          {canPick && <Text style={face(look, 'semibold', 13, { color: look.amberText })}>Change</Text>}
        </Pressable>
      )}
    </View>
  )
}

/**
 * Tells three cases apart that look alike: circles not loaded yet, no circles at all, and circles
 * of which some, all or unknown ones were picked. The checks run in that order, since the names
 * can only be looked up in a loaded list.
 */
function readersLine({ visibility, sharedWith }: PieceState, circles: Circle[] | null): string {
  if (visibility === 'public') return 'Public, readable by anyone signed in.'
  if (!circles) return 'Shared with your circles.'
  if (circles.length === 0) return 'You are not in any circles yet, so nobody can read this until you join one.'
  // Names come in the order of `circles`, and a picked id that isn't among them adds none. With
  // circles a and b and `sharedWith` holding b and x, only the name of b is shown.
  const names = circles.filter(({ id }) => sharedWith.includes(id)).map(({ name }) => name)
  if (names.length > 0) return `${sharedWithLabel(names)}.`
  // An empty `sharedWith` stands for all circles. If there are ids but none has a name here,
  // saying "all" would be wrong, so the general words are used.
  return sharedWith.length > 0 ? 'Shared with your circles.' : 'Shared with all your circles.'
}

/**
 * The row wraps once the words and the buttons don't fit side by side. The basis of the words is
 * 72 at normal letter size and 108 at a scale of 1.5, so large letters bring that about sooner.
 * The automatic margin keeps the buttons at the right, also on a hard day when no words stand
 * beside them.
 */
const styles = StyleSheet.create({
  foot: { gap: 8 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  words: { flexGrow: 1, flexShrink: 1 },
  controls: { flexDirection: 'row', alignItems: 'center', gap: 8, marginLeft: 'auto' },
  mood: { width: 34, height: 34, borderRadius: 17, borderWidth: 1, alignItems: 'center', justifyContent: 'center' },
  emoji: { fontSize: 17, lineHeight: 22 },
  shared: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 32 },
})
