import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { Card, CardHead, InkAction, Rule } from '@/ui/notebook-kit'
import { type Action, ErrorLine, go, SearchField, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { CIRCLE_KIND_META } from '../circle-kinds'
import { circlePath } from '../circle-link'
import { findPublicCircles, joinPublicCircle, type PublicCircle, QUERY_MAX } from './public-circles'

const AFTER_TYPING_MS = 350

type Props = {
  uid: string
  /** The tab keeps it while this is closed. */
  query: string
  onQueryChange: (query: string) => void
}

/** Small circles that anybody can join, by their names. */
export function PublicFinder({ uid, query, onQueryChange }: Props) {
  const look = useNotebook()
  const { found, failed, reload, searchNow } = useSearch(query)
  const action = useAction()
  const open = ({ id, name }: PublicCircle) => go(circlePath(id, { name }))
  const join = (circle: PublicCircle) => {
    let isHere = false
    return action.run(circle.id, () => joinPublicCircle(circle.id, uid), {
      close: () => {
        isHere = true
      },
      open: () => isHere && open(circle),
    })
  }
  return (
    <Card style={styles.card}>
      <CardHead title="Find a public circle" />
      <Soft text="Small circles anyone can join, each looked after by its owner." />
      <SearchField
        value={query}
        onChangeText={onQueryChange}
        onSubmitEditing={searchNow}
        placeholder="Search by name"
        aria-label="Search public circles by name"
        maxLength={QUERY_MAX}
      />
      {failed ? (
        <LoadError compact title="Couldn't load public circles" onRetry={reload} />
      ) : !found ? (
        <ActivityIndicator color={look.inkSoft} />
      ) : (
        found.value.length === 0 && (
          <Soft
            text={
              found.query
                ? 'Nothing matches that yet. Try another word.'
                : 'No public circles yet. An owner can make theirs public from its page.'
            }
          />
        )
      )}
      <View style={!found?.value.length && styles.none}>
        {found?.value.map((circle, place) => (
          <Gliding key={circle.id}>
            {place > 0 && <Rule />}
            <Found circle={circle} action={action} onJoin={() => void join(circle)} onOpen={() => open(circle)} />
          </Gliding>
        ))}
      </View>
    </Card>
  )
}

/** What was found last stays until the next answer. */
function useSearch(query: string) {
  const [asked, setAsked] = useState(query.trim())
  const searchNow = () => setAsked(query.trim())
  useEffect(() => {
    const timer = setTimeout(() => setAsked(query.trim()), AFTER_TYPING_MS)
    return () => clearTimeout(timer)
  }, [query])

  const search = async () => ({ ...(await findPublicCircles(asked)), query: asked })
  const { data, failed, reload } = useLoad(`public-circles:${asked}`, search, ['circles', 'circle_members'])
  const [last, setLast] = useState(data)
  if (data && data !== last) setLast(data)
  // Without an answer nobody knows whether those match.
  const shown = data ?? (failed ? null : last)
  return { found: shown?.state === 'ready' ? shown : null, failed, reload, searchNow }
}

type FoundProps = { circle: PublicCircle; action: Action; onJoin: () => void; onOpen: () => void }

function Found({ circle, action, onJoin, onOpen }: FoundProps) {
  const look = useNotebook()
  const { id, name, kind, size, purpose, joined, hasRoom } = circle
  const { icon, label } = CIRCLE_KIND_META[kind]
  const isBusy = action.busy !== null
  return (
    <>
      <View style={styles.row}>
        <View style={styles.words}>
          <Text numberOfLines={1} style={face(look, 'bold', 15, { lineHeight: 20 })}>
            {name}
          </Text>
          <View style={styles.kind}>
            <Icon name={icon} size={13} color={look.inkSoft} />
            <Soft size={13} text={`${label} · ${size === 'group' ? 'Group' : 'Close'}`} />
          </View>
          {purpose && (
            <Text numberOfLines={2} style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
              {purpose}
            </Text>
          )}
        </View>
        {joined ? (
          <InkAction label="Open" spoken={`Open ${name}. You're in it.`} disabled={isBusy} onPress={onOpen} />
        ) : hasRoom ? (
          <InkAction
            label="Join"
            spoken={`Join ${name}`}
            busy={action.busy === id}
            disabled={isBusy}
            onPress={onJoin}
          />
        ) : (
          <Text style={face(look, 'medium', 13, { color: look.inkSoft })}>Full</Text>
        )}
      </View>
      <ErrorLine text={action.errorAt === id ? action.error : null} />
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  none: { display: 'none' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1, gap: 2 },
  kind: { flexDirection: 'row', alignItems: 'center', gap: 5 },
})
