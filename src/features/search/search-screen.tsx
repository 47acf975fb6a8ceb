import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useHidden } from '@/features/safety/use-hidden'
import { Avatar } from '@/ui/avatar'
import { Icon } from '@/ui/icon'
import { SkeletonFeed } from '@/ui/motion/press'
import { Card, PageHeader, Rule } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { goBack, SearchField, SectionLabel } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { excerptOf, type Found, search } from './search-store'

const PAUSE_MS = 300

/** Finds people, one's own pages, and what others thought aloud. */
export default function SearchScreen() {
  const uid = useUserId()
  const [typed, setTyped] = useState('')
  const words = typed.trim()
  const [asked, setAsked] = useState('')
  useEffect(() => {
    const timer = setTimeout(() => setAsked(words), words.length < 2 ? 0 : PAUSE_MS)
    return () => clearTimeout(timer)
  }, [words])
  const isAsked = words.length >= 2
  // Each term is a load of its own: no late answer stands under other words.
  const load = useLoad(isAsked && asked.length >= 2 ? `search:${uid}:${asked}` : null, () => search(asked), ['blocks'])
  // While somebody goes on typing, what was found so far stays.
  const [last, setLast] = useState<Found | null>(null)
  const found = load.data?.state === 'ready' ? load.data.value : null
  const held = isAsked && !load.failed ? (found ?? last) : null
  if (held !== last) setLast(held)
  const hidden = useHidden(uid)
  const seen = (all: Found | null) => all && { ...all, thoughts: hidden.shown('thought', all.thoughts) }
  const before = load.loading ? seen(last) : null
  const shown = seen(found) ?? (before && countOf(before) > 0 ? before : null)

  return (
    <Page
      header={
        <>
          <PageHeader eyebrow="Find it again" title="Search" onBack={() => goBack('/')} />
          <SearchField
            autoFocus
            value={typed}
            onChangeText={setTyped}
            busy={isAsked && (asked !== words || load.loading)}
            placeholder="Search people, pages, thoughts"
            style={styles.field}
          />
        </>
      }
    >
      {!isAsked ? (
        <EmptyState
          icon="search-outline"
          title="Find your people"
          subtitle="Find people, your own past pages, and thoughts shared across Wendlow."
        />
      ) : load.failed && !shown ? (
        <LoadError title="Couldn't search right now" onRetry={load.reload} />
      ) : !shown ? (
        <SkeletonFeed count={4} />
      ) : countOf(shown) === 0 ? (
        <EmptyState
          icon="sad-outline"
          title={`No results for “${asked}”`}
          subtitle="Try a different name, @handle, or a word you remember writing."
        />
      ) : (
        <Results found={shown} words={asked} />
      )}
    </Page>
  )
}

/** So many come of each kind: there may be more of them. */
const MOST = 10
const numberOf = ({ length }: unknown[]) => (length < MOST ? String(length) : `${MOST}+`)

const countOf = ({ people, pages, thoughts }: Found) => people.length + pages.length + thoughts.length

function Results({ found, words }: { found: Found; words: string }) {
  const look = useNotebook()
  const { people, pages, thoughts } = found
  const faint = face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })
  const body = face(look, 'regular', 14.5, { lineHeight: 21 })
  return (
    <>
      {people.length > 0 && (
        <>
          <SectionLabel text="People" right={numberOf(people)} />
          <Card>
            {people.map((person, at) => (
              <View key={person.id}>
                {at > 0 && <Rule />}
                <Pressable role="link" onPress={opening(`/u/${person.username}`)} style={styles.row}>
                  <Avatar
                    url={person.avatar_url}
                    mark={person.avatar_mark}
                    name={person.display_name || person.username}
                    size={46}
                  />
                  <View style={styles.fill}>
                    <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 21 })}>
                      {person.display_name || person.username}
                    </Text>
                    <Text numberOfLines={1} style={faint}>{`@${person.username}`}</Text>
                  </View>
                  <Icon name="chevron-forward" size={16} color={look.inkSoft} />
                </Pressable>
              </View>
            ))}
          </Card>
        </>
      )}
      {pages.length > 0 && <SectionLabel text="My pages" right={numberOf(pages)} />}
      {pages.map(({ id, date, content }) => (
        <Pressable key={id} role="link" onPress={opening(`/entry/${id}`)}>
          <Card>
            <View style={styles.line}>
              <Icon name="book-outline" size={15} color={look.inkSoft} />
              <Text style={faint}>{dateWords(date, 'shortDayAndYear')}</Text>
            </View>
            <Text numberOfLines={3} style={body}>
              {excerptOf(content, words) || 'No words this day.'}
            </Text>
          </Card>
        </Pressable>
      ))}
      {thoughts.length > 0 && <SectionLabel text="Thoughts" right={numberOf(thoughts)} />}
      {thoughts.map(({ id, content, author }) => (
        <Pressable key={id} role="link" onPress={author ? opening(`/u/${author.username}`) : undefined}>
          <Card>
            <View style={styles.line}>
              <Avatar
                url={author?.avatar_url}
                mark={author?.avatar_mark}
                name={author?.display_name || author?.username}
                size={30}
              />
              <Text numberOfLines={1} style={[faint, styles.fill]}>
                {`${within(author?.display_name || author?.username || 'Someone')}  @${author?.username ?? ''}`}
              </Text>
            </View>
            <Text numberOfLines={3} style={body}>
              {excerptOf(content, words)}
            </Text>
          </Card>
        </Pressable>
      ))}
    </>
  )
}

const styles = StyleSheet.create({
  field: { marginHorizontal: 18, marginBottom: 10 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 6 },
  fill: { flex: 1 },
})
