import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { FAITH_ENABLED } from '@/core/switches'
import { HABIT_IDEAS, type HabitIdea } from '@/features/habits/ideas'
import { habitEmoji } from '@/features/habits/looks'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, ScrollRow } from '@/ui/screen-kit'

const CATEGORIES = HABIT_IDEAS.filter(({ key }) => key !== 'faith' || FAITH_ENABLED)

/** Ready-made habits to begin with. */
export function HabitIdeas({ onPick }: { onPick: (idea: HabitIdea) => void }) {
  const t = useT()
  const look = useNotebook()
  const [category, setCategory] = useState('move')
  return (
    <View style={styles.column}>
      <Text role="heading" aria-level={2} style={kicker(look)}>
        {t('habits.ideas.title')}
      </Text>
      <ScrollRow>
        {CATEGORIES.map(({ key, label }) => (
          <Chip small key={key} label={label} selected={key === category} onPress={() => setCategory(key)} />
        ))}
      </ScrollRow>
      <ChipRow>
        {CATEGORIES.find(({ key }) => key === category)?.ideas.map((idea) => (
          <Chip key={idea.key} label={`${habitEmoji(idea.icon)} ${idea.name}`} onPress={() => onPick(idea)} />
        ))}
      </ChipRow>
    </View>
  )
}

const styles = StyleSheet.create({ column: { gap: 10 } })
