import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Person } from '@/core/data/people'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { loadBlocked, unblock } from '@/features/safety/blocks'
import { Avatar } from '@/ui/avatar'
import { warn } from '@/ui/haptics'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, SectionLabel } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import { NOT_SAVED } from './profile-part'

/** The people who are kept away, each with a way back. */
export function BlockedCard({ uid }: { uid: string }) {
  const look = useNotebook()
  const blocked = useLoad(uid ? `blocked:${uid}` : null, () => loadBlocked(uid), ['blocks'], 'blocked')
  const [failed, setFailed] = useState(false)
  const people = blocked.data

  const letBack = async (person: Person, place: number) => {
    setFailed(false)
    blocked.change((now) => now.filter(({ id }) => id !== person.id))
    if ((await unblock(uid, person.id)).state === 'ready') return
    blocked.change((now) => now.toSpliced(place, 0, person))
    warn()
    setFailed(true)
    // The answer may have got lost after they were let back.
    void blocked.reload()
  }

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
          {people?.map((person, place) => {
            const name = person.display_name || person.username
            return (
              <View key={person.id} style={styles.row}>
                <Avatar url={person.avatar_url} mark={person.avatar_mark} name={name} size={40} />
                <View style={styles.words}>
                  <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
                    {name}
                  </Text>
                  <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
                    @{person.username}
                  </Text>
                </View>
                <QuietButton label="Unblock" onPress={() => letBack(person, place)} style={styles.button} />
              </View>
            )
          })}
        </StillRows>
      </Card>
      <ErrorLine text={failed ? NOT_SAVED : null} />
    </>
  )
}

const styles = StyleSheet.create({
  line: { lineHeight: 21 },
  row: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  button: { paddingHorizontal: 12, paddingVertical: 8 },
})
