/*
 * Shows the writing desk: one's own pieces page by page, and above them the counts, the filters,
 * the search, what circles shared and what isn't saved yet. The typed text settles first, then
 * together with the kind it makes the key under which useParts loads the list. While that key has
 * no answer, the screen falls back on the last list that came, or after a failure on matches among
 * the unfiltered pieces it holds. Drafts go two ways: one whose piece is listed marks that card,
 * and the others get a card of their own.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Answer } from '@/core/data/answer'
import type { Shown } from '@/core/data/loads'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import { useParts } from '@/core/data/use-parts'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { PressableScale, SkeletonFeed } from '@/ui/motion/press'
import { Card, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Chip, ErrorLine, go, goBack, ScrollRow, SearchField, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { type Unsaved, unsavedPieces } from '../drafts'
import { hasMore, loadCounts, loadFromCircles, loadOwn, type OwnPiece } from '../pieces-store'
import {
  derivedTitle,
  isLike,
  isWritingKind,
  KINDS,
  WRITING_KINDS,
  type WritingKind,
  wordsLabel,
} from '../writing-rules'
import { CircleCard, OwnCard } from './piece-card'

/** So long a pause ends a word that is looked for. */
const PAUSE_MS = 250
/**
 * With fewer pieces there is no search field, unless something is typed in it already: it must
 * stay then so that it can be cleared.
 */
const SEARCH_FROM = 6

/** Everything somebody has written, and what their circles have shared with them. */
export default function WritingScreen() {
  const uid = useUserId()
  const [kind, setKind] = useState<WritingKind | null>(null)
  const [query, setQuery] = useState('')
  // Lags behind `query`. Loading goes by this one, while the field and the empty words go by what
  // is typed.
  const wanted = useSettled(query.trim())
  // The key holds the kind and the settled words, so a change of either asks for another list:
  // `writing:u1:essay:lake` for a search among essays, `writing:u1::` for everything.
  const {
    load: list,
    parts: pages,
    more,
  } = useParts(
    uid && `writing:${uid}:${kind ?? ''}:${wanted}`,
    (page) => loadOwn(uid, kind, wanted, page),
    ['writing_pieces', 'writing_piece_circles', 'circle_members'],
    kind || wanted ? undefined : 'writing pages',
  )
  const action = useAction()
  const counted = useLoad(uid && `writing counts:${uid}`, loadCounts, ['writing_pieces'], 'writing counts')
  const shared = useLoad(
    uid && `writing of circles:${uid}`,
    loadFromCircles,
    ['circle_members', 'blocks'],
    'writing of circles',
  )
  const unsaved = useLoad(uid && `unsaved pieces:${uid}`, () => unsavedPieces(uid), ['writing_pieces'])
  // What comes later would push the pieces away from under a finger. Those that the phone has kept wait for nothing.
  const isMore = [counted, shared, unsaved].some(({ data, failed }) => data === null && !failed)
  // Without a list the wait lasts until it comes or fails. With a fresh one it lasts until the
  // counts, the circles' pieces and the drafts are there too, and one of these that failed counts
  // as done, so it can't hold the page back.
  const isWaiting = useFirstWait(list.data === null ? !list.failed : list.fresh && isMore)

  // Another search leaves in view what was there until it has come.
  const [last, setLast] = useState(list.data)
  // State is set while rendering, so React renders again with it before showing anything. The
  // comparison ends this after one round; without it the render would loop.
  if (list.data && list.data !== last) setLast(list.data)
  // Without an answer, the pieces that the phone knows are looked through, also while somebody types on.
  const [whole, setWhole] = useState(list.data)
  // Taken only from the list without kind and search. A filtered list kept here would hide the
  // other pieces from the next search without a connection.
  if (list.data && !kind && !wanted && list.data !== whole) setWhole(list.data)
  // True once a load failed with nothing to show. It picks which earlier list stands in.
  const [isCut, setCut] = useState(false)
  // Flips only when it is wrong: back to false when data is there, to true on a failure without
  // data. While the next key is still loading neither holds, so it keeps its value, and typing on
  // after a failure goes on searching the held pieces instead of jumping back to the last list.
  if (list.data ? isCut : list.failed && !isCut) setCut(!isCut)
  const before = isCut ? foundIn(whole, kind, wanted) : last
  const shown = isWaiting ? null : (list.data ?? before)
  // Null as long as no ready answer is shown, which keeps the empty words away. With a current
  // answer the rows come from `pages`, the same parts that hasMore looks at. Otherwise they come
  // from the earlier answer that stands in.
  const own = shown?.state !== 'ready' ? null : list.data ? onlyOnce(pages.flat()) : shown.value.flat()
  const counts = counted.data?.state === 'ready' ? counted.data.value : []
  // Counts all kinds, whatever filter is on: 3 essays and 2 letters give 5. It is 0 until the
  // counts are ready, and so the summary line and the kind chips stay hidden until then.
  const total = counts.reduce((sum, { pieces }) => sum + pieces, 0)
  const words = counts.reduce((sum, one) => sum + one.words, 0)
  // Ids of listed pieces with unsaved words on this phone. The new piece has a null id but is
  // never listed, so null doesn't get in.
  const changedHere = new Set(unsaved.data?.filter(({ isListed }) => isListed).map(({ piece }) => piece))
  // Drafts without a listed piece. They keep an otherwise empty desk from saying that nothing is
  // written yet.
  const isWaitingHere = !!unsaved.data?.some(({ isListed }) => !isListed)
  const fromCircles = shared.data?.state === 'ready' ? shared.data.value : []

  // This return has to stay below the hooks, which must run in the same order on every render.
  if (shown?.state === 'missing') {
    return (
      <ListPage
        header={<PageHeader title="Writing" onBack={() => goBack('/')} />}
        data={[]}
        renderItem={null}
        above={
          <Card>
            <Soft text="Your writing desk is not ready yet. Check back soon." />
          </Card>
        }
      />
    )
  }
  // `load` gets `shown` in place of its own data, so a list that stands in counts as loaded and
  // stays in view. The search field is busy from the first letter, through the pause, until the
  // load for the settled words ends. Cards for unsaved drafts show only without kind and search,
  // since neither filter is applied to them. The next page is asked for only while hasMore says
  // there is one.
  return (
    <ListPage
      header={
        <PageHeader
          title="Writing"
          onBack={() => goBack('/')}
          right={<HeaderAction icon="add" label="New piece" showLabel="New" onPress={() => go('/write')} />}
        />
      }
      load={{ ...list, data: shown }}
      failed="Couldn't load your writing"
      waiting={<SkeletonFeed count={3} />}
      keyboardShouldPersistTaps="handled"
      data={own ?? []}
      renderItem={({ item }) => <OwnCard piece={item} isChangedHere={changedHere.has(item.id)} />}
      onEndReachedThreshold={1}
      onEndReached={() =>
        hasMore(pages) && void action.run('more', more, { failed: "Couldn't load more", feel: 'none' })
      }
      ListFooterComponent={<ErrorLine text={action.error} />}
      above={
        !isWaiting && (
          <View style={styles.above}>
            {total > 0 && <Soft text={`${total} ${total === 1 ? 'piece' : 'pieces'} · ${wordsLabel(words)}`} />}
            <ScrollRow edge={18} label="Start a piece">
              {WRITING_KINDS.map((one) => (
                <Chip
                  key={one}
                  icon={KINDS[one].icon}
                  label={KINDS[one].label}
                  spoken={`New: ${KINDS[one].label}`}
                  onPress={() => go(`/write?kind=${one}`)}
                  style={styles.fresh}
                />
              ))}
            </ScrollRow>
            {fromCircles.length > 0 && (
              <View>
                <SectionLabel text="From your circles" />
                <ScrollRow edge={18} gap={12} atTop>
                  {fromCircles.map((piece) => (
                    <CircleCard key={piece.id} piece={piece} />
                  ))}
                </ScrollRow>
              </View>
            )}
            {total > 0 && (
              <ScrollRow edge={18} label="Show">
                <Chip label="All" selected={kind === null} onPress={() => setKind(null)} />
                {WRITING_KINDS.map((one) => (
                  <Chip
                    key={one}
                    label={KINDS[one].label}
                    count={counts.find((count) => count.kind === one)?.pieces}
                    selected={kind === one}
                    onPress={() => setKind(one)}
                  />
                ))}
              </ScrollRow>
            )}
            {(total >= SEARCH_FROM || query !== '') && (
              <SearchField
                value={query}
                busy={query.trim() !== wanted || (wanted !== '' && list.loading)}
                onChangeText={setQuery}
                placeholder="Search your writing"
              />
            )}
            {!kind &&
              !query.trim() &&
              unsaved.data?.map((one) => !one.isListed && <NotSaved key={one.piece} {...one} />)}
          </View>
        )
      }
      empty={own !== null && !(total === 0 && isWaitingHere) && emptyWords(total, query.trim())}
    />
  )
}

/**
 * The order matters. A total of 0 comes first, so an empty desk isn't described as a search
 * without matches. With pieces there and no query, only the chosen kind can have emptied the list.
 */
const emptyWords = (total: number, query: string) => ({
  icon: 'create-outline' as const,
  ...(total === 0
    ? {
        title: 'Nothing written yet',
        subtitle: 'A poem, a letter you will never send, a paragraph about today. Your diary stays separate.',
      }
    : query
      ? { title: 'Nothing matches', subtitle: 'Try another word, or clear the search.' }
      : { title: 'Nothing of this kind', subtitle: 'Pick another kind, or start one above.' }),
})

/** Null where none is found: a long one may hold the words further down. */
function foundIn(whole: Shown<Answer<OwnPiece[][]>> | null, kind: WritingKind | null, words: string) {
  // Null or an answer that isn't ready has no pieces to filter and goes back as it is.
  if (whole?.state !== 'ready') return whole
  // Filters inside each page, so the result keeps the shape of a loaded answer and the caller can
  // flatten both alike.
  const value = whole.value.map((pieces) => pieces.filter((piece) => isLike(piece, kind, words)))
  // With null the screen has no list at all and so doesn't claim that nothing matches.
  return value.flat().length > 0 ? { ...whole, value } : null
}

/** A piece that was written meanwhile moves the others on to the next page, which then brings one again. */
const onlyOnce = (pieces: OwnPiece[]): OwnPiece[] => [...new Map(pieces.map((piece) => [piece.id, piece])).values()]

/**
 * Returns the text as it was until it has stood unchanged for the pause. With "l" typed at 0 ms
 * and "la" at 100 ms, "l" never settles and "la" does at 350 ms. Clearing the field waits just as
 * long.
 */
function useSettled(text: string): string {
  const [settled, setSettled] = useState(text)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(text), PAUSE_MS)
    // Without this the timer of each earlier text would still fire, and each letter would start a
    // search.
    return () => clearTimeout(timer)
  }, [text])
  return settled
}

/**
 * Gets only drafts whose piece isn't listed. unsavedPieces marks those that have an id as deleted,
 * so the words about another device go with an id and the other ones with the new piece.
 */
function NotSaved({ piece, draft: { title, body, kind, deleted } }: Unsaved) {
  const look = useNotebook()
  return (
    <PressableScale
      role="button"
      onPress={() => {
        tap()
        // A draft with an id opens under that id. The new one has none and opens as
        // `/write?kept=1`, with `&kind=essay` added if its kind is a known one.
        go(piece ? `/write?id=${piece}` : `/write?kept=1${isWritingKind(kind) ? `&kind=${kind}` : ''}`)
      }}
      style={[styles.unsaved, { borderColor: look.lineStrong }]}
    >
      <View style={styles.head}>
        <Icon name="cloud-upload-outline" size={14} color={look.inkSoft} />
        <Text style={kicker(look)}>Not saved yet</Text>
      </View>
      <Text numberOfLines={1} style={face(look, 'bold', 17, { lineHeight: 23 })}>
        {title?.trim() || derivedTitle(body) || 'Untitled'}
      </Text>
      <Soft
        size={13}
        text={
          deleted
            ? 'Deleted on another device, and still on this phone. Open it to keep it.'
            : 'Kept on this phone. Open it and it saves itself.'
        }
      />
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  above: { gap: 12, marginBottom: 14 },
  fresh: { borderStyle: 'dashed', backgroundColor: 'transparent' },
  unsaved: { borderWidth: 1.5, borderStyle: 'dashed', borderRadius: 16, padding: 16, gap: 6 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})
