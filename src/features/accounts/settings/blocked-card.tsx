import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import type { Person } from '@/core/data/people'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { loadBlocked, unblock } from '@/features/safety/blocks'
import { Avatar } from '@/ui/avatar'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { RowError, SectionLabel, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'

/** The people who are kept away, each with a way back. */
export function BlockedCard({ uid }: { uid: string }) {
  const look = useNotebook()
  const blocked = useLoad(uid ? `blocked:${uid}` : null, () => loadBlocked(uid), ['blocks'], 'blocked')
  const action = useAction({ perKey: true })
  const people = blocked.data

  const letBack = ({ id }: Person, name: string) =>
    void action.run(id, () => unblock(uid, id), {
      failed: `${within(name)} is still blocked. Check your connection and try again.`,
      feel: 'tap',
      after: () => blocked.change((now) => now.filter((other) => other.id !== id)),
    })

  return (
    <>
      <SectionLabel text="Blocked users" />
      <Card>
        {!people && blocked.failed && (
          <LoadError compact title="Couldn't load blocked users" onRetry={blocked.reload} />
        )}
        {blocked.loading && <Text style={styles.line}> </Text>}
        <StillRows
          empty={
            people && (
              <Text style={face(look, 'regular', 14.5, { ...styles.line, color: look.inkSoft })}>
                No blocked users.
              </Text>
            )
          }
        >
          {people?.map((person) => {
            const name = person.display_name || person.username
            return (
              <View key={person.id}>
                <View style={styles.row}>
                  <Avatar url={person.avatar_url} mark={person.avatar_mark} name={name} size={40} />
                  <View style={styles.words}>
                    <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
                      {name}
                    </Text>
                    <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
                      @{person.username}
                    </Text>
                  </View>
                  <QuietButton
                    label="Unblock"
                    spoken={`Unblock ${name}`}
                    loading={action.isBusy(person.id)}
                    onPress={() => letBack(person, name)}
                    style={styles.button}
                  />
                </View>
                <RowError text={action.errorOf(person.id)} />
              </View>
            )
          })}
        </StillRows>
      </Card>
    </>
  )
}

const styles = StyleSheet.create({
  line: { lineHeight: 21 },
  row: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  button: { paddingHorizontal: 12, paddingVertical: 8 },
})
