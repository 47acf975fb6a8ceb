import { useEffect, useEffectEvent, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { type Failed, failed as failedAnswer } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { useNow, useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { maskedWords } from '@/features/money/amounts'
import { useAmounts } from '@/features/money/use-amounts'
import { listCheckins } from '@/features/moods/checkin-store'
import { ForTheEar } from '@/ui/chat/for-the-ear'
import { tap } from '@/ui/haptics'
import { ListPage } from '@/ui/list-page'
import { Chip, PageHeader } from '@/ui/notebook-kit'
import type { RecyclingListRef } from '@/ui/recycling-list'
import { Composer, ScrollRow } from '@/ui/screen-kit'
import type { LogMessage } from './conversation'
import { LOG_STARTERS } from './kept-lines'
import { LogCardView } from './log-card'
import { useMoneySetup } from './money-setup'
import { parseLines } from './read-line'
import { TelegramCard } from './telegram/telegram-card'
import { useConversation } from './use-conversation'
import { WeeklyReportRow } from './weekly-report-row'

async function checkinsState(uid: string, today: string): Promise<'on' | 'off' | Failed> {
  const { available, error } = await listCheckins(uid, today)
  if (!available) return 'off'
  return error ? failedAnswer('refused') : 'on'
}

/** A talk with one's own logging bot: a typed line becomes cards, and nothing is saved before a tap on "Save". */
export default function LogbookScreen() {
  const uid = useUserId()
  const today = useToday()
  const now = new Date(useNow())
  const { week } = useParams<{ week?: string }>()
  const draft = useDraft(`wendlow:logbook:draft:${uid}`, { text: '' })
  const { text } = draft.value
  const setText = (typed: string) => draft.change({ text: typed })
  const list = useRef<RecyclingListRef<LogMessage>>(null)
  const { setup, reload } = useMoneySetup(uid)
  // The last lines tell amounts, too.
  const { masked } = useAmounts(!setup || (setup.state === 'ready' && setup.hideAmounts))
  const moods = useLoad(`logbook-checkins:${uid}:${today}`, () => checkinsState(uid, today))
  const checkins = moods.data ?? (moods.failed ? 'error' : undefined)
  const retry = () => {
    reload()
    moods.reload()
  }
  const talk = useConversation({ uid, setup, checkins }, () => {
    // Once what was added has its place.
    setTimeout(() => list.current?.scrollToEnd({ animated: true }), 60)
  })
  const showWeek = useEffectEvent(() => void talk.showWeek())
  useEffect(() => {
    if (uid && week === '1') showWeek()
  }, [uid, week])

  const send = () => {
    tap()
    setText('')
    talk.send(text)
  }
  return (
    <ListPage
      ref={list}
      header={<PageHeader title="Log by typing" eyebrow="Your logging bot" />}
      above={
        <>
          <WeeklyReportRow uid={uid} />
          <TelegramCard uid={uid} />
        </>
      }
      data={talk.messages}
      getItemType={({ role }) => role}
      renderItem={({ item }) => (
        <View style={styles.message}>
          {item.role === 'draft' ? (
            <LogCardView card={item} talk={talk} setup={setup} checkins={checkins} now={now} onRetry={retry} />
          ) : (
            <Bubble message={item} />
          )}
        </View>
      )}
      composer={
        <Composer
          entersSend
          value={text}
          onChangeText={setText}
          placeholder="spent 500 on lunch"
          label="What you did"
          maxLength={500}
          onSend={send}
          above={text.trim() === '' && <Starters recent={talk.recent} hides={masked} onPress={talk.send} />}
        />
      }
    />
  )
}

function Bubble({ message }: { message: Exclude<LogMessage, { role: 'draft' }> }) {
  const look = useNotebook()
  const isMine = message.role === 'me'
  const color = { color: isMine ? look.page : look.ink }
  return (
    <View
      style={[
        styles.bubble,
        isMine ? styles.mine : styles.bots,
        { backgroundColor: isMine ? look.ink : look.sheet, borderColor: isMine ? look.ink : look.line },
      ]}
    >
      <ForTheEar>{isMine ? 'You' : 'Your logging bot'}</ForTheEar>
      {(isMine ? [message.text] : message.lines).map((line) => (
        <Text key={line} style={face(look, 'regular', 15, { lineHeight: 21, ...color })}>
          {line}
        </Text>
      ))}
    </View>
  )
}

/** While amounts are hidden. A workout's numbers are none. */
const maskedLine = (line: string) =>
  parseLines(line, new Date()).every(({ kind }) => kind === 'workout') ? line : maskedWords(line)

type StartersProps = { recent: readonly string[]; hides: boolean; onPress: (line: string) => unknown }

/** The last lines, to send again, and some to begin with. */
function Starters({ recent, hides, onPress }: StartersProps) {
  const look = useNotebook()
  const known = recent.map((line) => line.toLowerCase())
  const starters = LOG_STARTERS.filter((line) => !known.includes(line.toLowerCase()))
  return (
    <ScrollRow>
      {recent.length > 0 && <Text style={[kicker(look), styles.again]}>Again</Text>}
      {recent.map((line) => (
        <Chip key={line} label={hides ? maskedLine(line) : line} onPress={() => onPress(line)} />
      ))}
      {starters.map((line) => (
        <Chip key={line} label={line} onPress={() => onPress(line)} />
      ))}
    </ScrollRow>
  )
}

const styles = StyleSheet.create({
  message: { paddingBottom: 12 },
  bubble: { gap: 6, paddingHorizontal: 14, paddingVertical: 10, borderWidth: 1, borderRadius: 18 },
  mine: { alignSelf: 'flex-end', maxWidth: '84%', borderBottomRightRadius: 6 },
  bots: { alignSelf: 'flex-start', maxWidth: '90%', borderBottomLeftRadius: 6 },
  again: { alignSelf: 'center' },
})
