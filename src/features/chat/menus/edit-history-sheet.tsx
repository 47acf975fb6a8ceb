import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { dateWords, timeWords } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Sheet } from '@/ui/motion-kit'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { ChatMessage } from '../thread/chat-message'
import { loadEarlierWords } from './message-store'

type Props = {
  /** One's own, in a circle; null while the sheet is closed. */
  message: Pick<ChatMessage, 'id' | 'content'> | null
  onClose: () => void
}

/** What a message said before each of its edits, for whoever wrote it. */
export const EditHistorySheet = ({ message, onClose }: Props) => (
  <Sheet visible={message !== null} onClose={onClose}>
    {message && <History id={message.id} now={message.content} />}
  </Sheet>
)

function History({ id, now }: { id: string; now: string }) {
  const look = useNotebook()
  const uid = useUserId()
  const load = useLoad(`chat edits:${uid}:${id}`, () => loadEarlierWords(id), ['circle_messages'])
  const earlier = load.data?.state === 'ready' ? load.data.value : []
  return (
    <>
      <SheetTitle text="Edit history" />
      <Soft text="Only you can see this. Earlier versions are kept for 30 days." style={styles.line} />
      <View style={styles.versions}>
        <Version title="Now" text={now} />
        {load.failed && <LoadError compact title="Couldn't load the earlier versions" onRetry={load.reload} />}
        {load.loading && <ActivityIndicator color={look.inkSoft} />}
        {load.data && earlier.length === 0 && <Soft text="No earlier versions are kept." />}
        {earlier.map((version) => (
          <Version key={version.id} title={`Before ${momentOf(version.until)}`} text={version.content} />
        ))}
      </View>
    </>
  )
}

const momentOf = (at: string) => `${dateWords(createdDay(at), 'shortWeekday')} ${timeWords(new Date(at))}`

function Version({ title, text }: { title: string; text: string }) {
  const look = useNotebook()
  return (
    <View style={[styles.version, { backgroundColor: look.page, borderColor: look.line }]}>
      <Text style={face(look, 'semibold', 12, { color: look.inkSoft, lineHeight: 16 })}>{title}</Text>
      <Text selectable style={face(look, 'regular', 15, { lineHeight: 21 })}>
        {text || '(empty)'}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 6, marginBottom: 14 },
  versions: { gap: 10 },
  version: { gap: 4, padding: 14, borderWidth: 1, borderRadius: 14 },
})
