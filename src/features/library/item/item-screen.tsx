import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useChanges } from '@/core/data/use-changes'
import { useDraft } from '@/core/data/use-draft'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion-kit'
import { Card, CardHead, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Pressable } from '@/ui/pressable'
import { goBack, LinkText, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { isCredited, providerLabel } from '../catalogue/catalogue-rules'
import { itemDraftKey } from '../draft-keys'
import type { LibraryItem } from '../item-rules'
import { LinesKept } from '../lines/lines-kept'
import { RemoveDialog } from '../remove-dialog'
import { FeelCard } from './feel-card'
import { ItemHead, ShelfBar } from './item-head'
import { LabelsCard } from './labels-card'
import { NoteCard } from './note-card'
import { ProgressCard } from './progress-card'
import { RatingCard } from './rating-card'
import { StatusCard } from './status-card'
import { StoryCard } from './story-card'
import { ThoughtsCard } from './thoughts-card'
import { type ItemPage, useItem } from './use-item'
import { useMoves } from './use-moves'

const home = () => goBack('/library')

/** One thing on somebody's shelves. */
export default function ItemScreen() {
  const { id = '' } = useParams<{ id?: string }>()
  return <Thing key={id} id={id} />
}

function Thing({ id }: { id: string }) {
  const page = useItem(useUserId(), id)
  const { load, item, notice } = page
  const isUnknown = !item && !load.loading
  return (
    <Page
      header={isUnknown ? <PageHeader title="Library" onBack={home} /> : <ShelfBar niche={item?.niche} onBack={home} />}
      load={load}
      failed="Couldn't load this"
      foot={notice && <Notice text={notice} onClose={page.closeNotice} />}
      keyboardShouldPersistTaps="handled"
    >
      {item ? (
        <Cards page={page} item={item} />
      ) : (
        <>
          <EmptyState
            icon="help-circle-outline"
            title="Not on your shelves"
            subtitle="It may have been taken off."
            action={{ label: 'Go back', onPress: home }}
          />
          <LeftWords uid={page.uid} id={id} />
        </>
      )}
    </Page>
  )
}

/** What was being written about a thing that another phone has taken off: it can still be read and copied. */
function LeftWords({ uid, id }: { uid: string; id: string }) {
  const look = useNotebook()
  const note = useChanges(itemDraftKey(uid, id, 'note'), { note: '' })
  const thought = useDraft(itemDraftKey(uid, id, 'entry'), { body: '' })
  const line = useDraft(itemDraftKey(uid, id, 'quote'), { body: '' })
  const words = [note.value.note, thought.value.body, line.value.body].filter((text) => text.trim() !== '')
  if (words.length === 0) return null
  return (
    <Card>
      <CardHead title="You were writing about it" />
      <Text selectable style={face(look, 'regular', 15, { lineHeight: 21 })}>
        {words.join('\n\n')}
      </Text>
      <LinkText
        tone="danger"
        label="Throw these words away"
        onPress={() => void Promise.all([note, thought, line].map((form) => form.drop()))}
        style={styles.away}
      />
    </Card>
  )
}

function Cards({ page, item }: { page: ItemPage; item: LibraryItem }) {
  const today = useToday()
  const inView = useIsFocused()
  const moves = useMoves(page, item, today)
  const { uid, removal, setRemoval, story, thoughts } = page
  const isGone = removal === 'done'
  useEffect(() => {
    if (isGone && inView) home()
  }, [isGone, inView])

  const finishes = story.data?.state === 'ready' ? story.data.value.filter(({ to_status }) => to_status === 'done') : []
  const cards = [
    <StatusCard key="status" page={page} item={item} moves={moves} />,
    <ProgressCard key="progress" page={page} item={item} moves={moves} />,
    <RatingCard key="rating" page={page} item={item} />,
    <FeelCard
      key="feel"
      page={page}
      item={item}
      thoughts={thoughts.data?.state === 'ready' ? thoughts.data.value : []}
      timesFinished={finishes.length}
    />,
    <LabelsCard key="labels" page={page} item={item} />,
    <NoteCard key="note" page={page} item={item} />,
    <ThoughtsCard key="thoughts" page={page} itemId={item.id} />,
  ]
  return (
    <>
      <ItemHead item={item} />
      {cards.map((card, step) => (
        <Animated.View key={card.key} entering={rise(step)}>
          {card}
        </Animated.View>
      ))}
      <LinesKept uid={uid} itemId={item.id} step={cards.length} />
      <StoryCard page={page} item={item} />
      {isCredited(item.external_source) && (
        <Soft text={`Cover and details from ${providerLabel(item.external_source)}`} size={13} style={styles.credit} />
      )}
      <LinkText
        icon="trash-outline"
        label="Take off the shelf"
        tone="danger"
        onPress={() => setRemoval('asked')}
        style={styles.off}
      />
      <RemoveDialog
        uid={uid}
        item={item}
        visible={removal === 'asked'}
        onClose={() => setRemoval('no')}
        onRemoved={() => setRemoval('done')}
      />
    </>
  )
}

/** What went wrong with a change, in view wherever the page is scrolled to. */
function Notice({ text, onClose }: { text: string; onClose: () => void }) {
  const look = useNotebook()
  return (
    <View role="alert" aria-live="polite" style={styles.notice}>
      <Icon name="alert-circle-outline" size={18} color={look.danger} />
      <Text style={face(look, 'medium', 14, { flex: 1, color: look.danger, lineHeight: 20 })}>{text}</Text>
      <Pressable role="button" aria-label="Close" hitSlop={13} onPress={onClose}>
        <Icon name="close" size={18} color={look.inkSoft} />
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  away: { marginTop: 12 },
  credit: { textAlign: 'center', marginTop: 4, marginBottom: 14 },
  off: { alignSelf: 'center', marginTop: 8, paddingVertical: 6 },
  notice: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
})
