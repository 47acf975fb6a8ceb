/*
 * Shows the directory as a card that can be narrowed by category, and opens a chat with the bot
 * whose row is pressed. The load belongs to the caller; the card itself keeps the chosen category
 * and whether the list is unfolded. With each render, filtered turns the load and the choice into
 * chips and bots, the bots are cut to the first few, and each one left becomes a BotRow. Presses
 * go to useOpenBot, whose busy username marks one row as opening and disables them all meanwhile.
 */
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { Load } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card, Chip, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { Tag } from '@/ui/theme-kit'
import { CardTitle } from './card-title'
import { type BotCategory, categoryLabel } from './categories'
import type { DirectoryBot } from './maker-records'
import { filtered } from './maker-rules'
import { useOpenBot } from './use-open-bot'

/** The rest is a press away: whoever makes bots finds their own below this list. */
const FEW = 20

type Props = { load: Load<{ state: 'ready'; value: DirectoryBot[] } | { state: 'missing' }> }

/** The bots that were looked over, to open with a press. A server without this list has no card. */
export function DirectoryCard({ load }: Props) {
  // Holds what was pressed, which may no longer apply: read category below for what does. If the
  // last bot under Fun leaves, category becomes null and all bots show, though this still says
  // 'fun'; Fun is selected again if such a bot returns.
  const [chosen, choose] = useState<BotCategory | null>(null)
  // Nothing sets this back, so the list stays unfolded when another category is chosen.
  const [showsAll, setShowsAll] = useState(false)
  const { open, busy, error } = useOpenBot()
  // Has to come after the hooks above: the load can turn to missing between two renders, and React
  // needs the same hooks in each.
  if (load.data?.state === 'missing') return null
  // Empty also while nothing has loaded, which is why the line about no listed bots asks for
  // load.data as well.
  const all = load.data?.value ?? []
  const { categories, category, bots } = filtered(all, chosen)
  // With 27 bots this keeps 20 and the link says "Show all 27"; with 20 or fewer both lengths are
  // equal and there is no link.
  const shown = showsAll ? bots : bots.slice(0, FEW)

  return (
    <Card style={styles.card}>
      <CardTitle text="Find a bot" />
      <Soft text="Bots people made and Wendlow looked over, A to Z. There are no rankings or counts here: open one if it sounds useful." />
      {load.failed && !load.savedAt && <LoadError compact title="Couldn't load the list" onRetry={load.reload} />}
      {load.data && all.length === 0 && <Soft text="No bots are listed yet." />}
      {categories.length > 1 && (
        <ChipRow>
          <Chip label="All" selected={category === null} onPress={() => choose(null)} />
          {categories.map((one) => (
            <Chip key={one} label={categoryLabel(one)} selected={one === category} onPress={() => choose(one)} />
          ))}
        </ChipRow>
      )}
      {shown.length > 0 && (
        <View>
          {shown.map((bot, at) => (
            <View key={bot.username}>
              {at > 0 && <Rule />}
              <BotRow
                bot={bot}
                showsCategory={category === null}
                isOpening={busy === bot.username}
                disabled={busy !== null}
                onPress={() => open(bot.username)}
              />
            </View>
          ))}
        </View>
      )}
      {shown.length < bots.length && <LinkText label={`Show all ${bots.length}`} onPress={() => setShowsAll(true)} />}
      <ErrorLine text={error} />
    </Card>
  )
}

type RowProps = {
  bot: DirectoryBot
  showsCategory: boolean
  isOpening: boolean
  /**
   * True for all rows while one bot is opening, so that a second press can't start another.
   */
  disabled: boolean
  onPress: () => void
}

function BotRow({ bot, showsCategory, isOpening, disabled, onPress }: RowProps) {
  const look = useNotebook()
  // Under a chosen category each row would repeat it, so this is false then. It is null for a bot
  // without one, and filter(Boolean) drops both, so a row never reads "Other".
  const kind = showsCategory && bot.category && categoryLabel(bot.category)
  const facts = [`@${bot.username}`, `by ${bot.ownerName}`, kind]
  const opens = `Open a chat with ${bot.name}, a bot by ${bot.ownerName}`
  const soft = face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })
  return (
    <Pressable
      role="button"
      aria-label={[opens, `@${bot.username}`, kind, bot.description].filter(Boolean).join('. ')}
      aria-busy={isOpening}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={styles.words}>
        <View style={styles.name}>
          <Text numberOfLines={1} style={face(look, 'bold', 15.5, { ...styles.shrinks, lineHeight: 21 })}>
            {bot.name}
          </Text>
          <Tag label="Bot" />
        </View>
        <Text style={soft}>{facts.filter(Boolean).join(' · ')}</Text>
        {!!bot.description && (
          <Text numberOfLines={3} style={face(look, 'regular', 14, { ...styles.about, lineHeight: 20 })}>
            {bot.description}
          </Text>
        )}
      </View>
      <View style={styles.end}>
        {isOpening ? (
          <ActivityIndicator size="small" color={look.inkSoft} />
        ) : (
          <Icon name="chevron-forward" size={18} color={look.inkFaint} />
        )}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, borderRadius: 8 },
  pressed: { opacity: 0.7 },
  words: { flex: 1 },
  name: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  shrinks: { flexShrink: 1 },
  about: { marginTop: 3 },
  end: { width: 20, alignItems: 'center' },
})
