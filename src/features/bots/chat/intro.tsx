/*
 * Draws the standing words on what a bot is, then the bot's own description and a hint at its
 * commands. The last two wait for the profile and stay away where it has none.
 */
import { StyleSheet, View } from 'react-native'
import { Soft } from '@/ui/screen-kit'
import type { BotProfile } from '../records'

/** Above the first message: what one is talking to. */
export function Intro({ profile }: { profile: BotProfile | null }) {
  // The `!!` below is needed: an empty description or a command count of 0 would otherwise be
  // handed to the View as it is.
  return (
    <View style={styles.intro}>
      <Soft
        size={13}
        style={styles.text}
        text="A bot is a program its maker runs, not a person and not Wendlow. What you write here goes to it. Messages in this chat go to the bot maker's server. It never sees your diary."
      />
      {!!profile?.description && <Soft style={styles.text} text={profile.description} />}
      {!!profile?.commands.length && <Soft size={13} style={styles.text} text="Tap / below to see what it can do." />}
    </View>
  )
}

const styles = StyleSheet.create({
  intro: { alignItems: 'center', gap: 10, paddingTop: 8, paddingBottom: 20, paddingHorizontal: 20 },
  text: { maxWidth: 340, textAlign: 'center' },
})
