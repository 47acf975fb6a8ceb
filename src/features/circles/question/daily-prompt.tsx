import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { createdDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Icon } from '@/ui/icon'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft, TextBox } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { CIRCLE_KIND_META } from '../circle-kinds'
import { useCircle } from '../page/use-circle'
import { questionFor } from '../questions'
import { type CirclePromptAnswer, TAKEN } from './answers-store'
import { useQuestion } from './use-question'

type Props = {
  circleId: string
  /** The answer box takes the keyboard as soon as it shows. */
  focus?: boolean
  /** Called whenever there is something to answer. */
  onReady?: () => void
  /** Stands under the answers. */
  afterAnswer?: ReactNode
}

/** For the whole example, also on a narrow phone. */
const ROOM = 84
/** What stands under the box. The room is kept while the answers load, so that nothing below the card jumps. */
const BELOW_BOX = 88

/** The question of the day. The others' answers are sealed until one has answered oneself. */
export function DailyPrompt({ circleId, focus = false, onReady, afterAnswer }: Props) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const circle = useCircle(circleId).data?.circle
  const question = useQuestion(circleId)
  const { rows, isMine, day, isLate, left } = question

  const canAnswer = rows !== null && !isMine
  const tellReady = useEffectEvent(() => onReady?.())
  useEffect(() => {
    if (canAnswer) tellReady()
  }, [canAnswer])

  if (!circle) return null
  const { promptLabel } = CIRCLE_KIND_META[circle.kind]
  /** What was answered before one came to a public circle stays with the others, and isn't counted. */
  const isNewHere = !!circle.since && createdDay(circle.since) >= day
  const waiting = isNewHere ? 0 : circle.memberCount - (rows?.length ?? 0)
  const toToday = (isLate || left) && (
    <LinkText
      label={isLate ? "Go on to today's" : 'Delete what you wrote'}
      disabled={question.busy}
      onPress={question.toToday}
      style={styles.next}
    />
  )
  return (
    <Card>
      <View style={styles.row}>
        <Icon name="sparkles-outline" size={14} color={look.amberText} />
        <Text style={kicker(look)}>{isLate ? promptLabel.replace('Today', 'Yesterday') : promptLabel}</Text>
      </View>
      <Text role="heading" aria-level={2} style={face(look, 'bold', 18, { ...styles.question, letterSpacing: -0.2 })}>
        {questionFor(circleId, day, circle.kind)}
      </Text>
      {question.failed ? (
        <LoadError compact title="Couldn't load today's answers" onRetry={question.reload} />
      ) : !rows ? (
        <View style={{ minHeight: (ROOM + BELOW_BOX) * fontScale }}>
          <ActivityIndicator color={look.inkSoft} style={styles.wait} />
        </View>
      ) : isMine ? (
        <>
          <Answers
            rows={rows}
            uid={question.uid}
            nameOf={(id) => circle.members.find((member) => member.id === id)?.displayName ?? 'Someone'}
            waiting={waiting}
          />
          <ErrorLine text={left ? TAKEN : null} />
          {left && (
            <Text selectable style={face(look, 'regular', 15, { lineHeight: 21, color: look.inkSoft })}>
              {left}
            </Text>
          )}
          {toToday}
          {/* The line of those who still write has its own room below it. */}
          {afterAnswer && <View style={(waiting <= 0 || !!toToday) && styles.next}>{afterAnswer}</View>}
        </>
      ) : (
        <>
          <TextBox
            multiline
            autoFocus={focus}
            maxLength={2000}
            placeholder="Answer first, then everyone's answers unlock for you."
            value={question.text}
            editable={!question.busy}
            onChangeText={question.change}
            style={{ minHeight: ROOM * fontScale }}
          />
          <Sealed text={sealedLine(rows.length, isNewHere)} />
          <PrintedButton
            wide
            label={question.busy ? 'Saving…' : 'Answer'}
            disabled={question.busy || !question.text.trim()}
            onPress={question.submit}
          />
          <ErrorLine text={question.error} />
          {toToday}
        </>
      )}
    </Card>
  )
}

function sealedLine(answers: number, isNewHere: boolean): string {
  if (answers > 0) return `${answers} answered, sealed until you do`
  return isNewHere ? 'Sealed until you answer' : 'Be the first to answer'
}

function Sealed({ text }: { text: string }) {
  const look = useNotebook()
  return (
    <View style={[styles.row, styles.sealed]}>
      <Icon name="lock-closed-outline" size={14} color={look.inkFaint} />
      <Soft size={13.5} text={text} style={styles.fill} />
    </View>
  )
}

type AnswersProps = {
  rows: CirclePromptAnswer[]
  uid: string
  nameOf: (userId: string) => string
  /** How many haven't answered yet. */
  waiting: number
}

function Answers({ rows, uid, nameOf, waiting }: AnswersProps) {
  const look = useNotebook()
  return (
    <View style={styles.answers}>
      {rows.map(({ userId, answer }) => {
        const isOwn = userId === uid
        return (
          <View
            key={userId}
            style={[styles.bubble, { backgroundColor: isOwn && !look.isNight ? look.amberTint : look.raised }]}
          >
            <Text style={face(look, 'semibold', 12.5, { lineHeight: 17, color: isOwn ? look.ink : look.inkSoft })}>
              {isOwn ? 'You' : nameOf(userId)}
            </Text>
            <Text style={face(look, 'regular', 15, { lineHeight: 21 })}>{answer}</Text>
          </View>
        )
      })}
      {waiting > 0 && (
        <Sealed text={`${waiting} still writing. Their ${waiting === 1 ? 'answer appears' : 'answers appear'} here.`} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  fill: { flex: 1 },
  question: { lineHeight: 24, marginTop: 8, marginBottom: 14 },
  wait: { alignSelf: 'flex-start', marginVertical: 8 },
  sealed: { marginVertical: 12 },
  answers: { gap: 8 },
  bubble: { borderRadius: 14, paddingHorizontal: 13, paddingVertical: 10, gap: 2 },
  next: { marginTop: 12 },
})
