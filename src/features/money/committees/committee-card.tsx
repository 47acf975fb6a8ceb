/*
 * Draws one committee and hands its presses to what useCommittees returns. The number from
 * currentTurn decides the layout: at 0 the card tells the start day and has no button for paying,
 * from 1 on it names the turn and lets that turn be marked or unmarked. The row of marks reads the
 * same `paid` list as the button, so both change together. The lines that hold sums stand inside
 * Hideable, the marks outside it.
 */
import { StyleSheet, View } from 'react-native'
import { dayNear } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { Card, DidIt } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import { Hideable } from '../hideable'
import type { Amounts } from '../use-amounts'
import { type Committee, currentTurn, yourTurnLine } from './committee-rules'
import type { Committees } from './use-committees'

/**
 * `all` is the whole result of useCommittees, shared by the cards; busy and error states in it are
 * looked up by committee id.
 */
type Props = { committee: Committee; today: string; amounts: Amounts; all: Committees }

/** A committee: which turn it is, when one's own comes, and what was paid. */
export function CommitteeCard({ committee, today, amounts, all: { cards, markPaid, paidError, end } }: Props) {
  const look = useNotebook()
  const { id, name, members, myTurn, paid } = committee
  const turn = currentTurn(committee, today)
  // Written with the same amounts.write that yourTurnLine gets for the pot, so both sums follow
  // one setting.
  const each = `${amounts.write(committee.contributionMinor, committee.currency)} each`
  // Does nothing while a write for this card is still running, so a second ending can't be asked
  // for. Only the button in the dialog calls `end`.
  const askToEnd = () =>
    !cards.isBusy(id) &&
    showDialog({
      title: 'End this committee?',
      message: 'It leaves this list.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'End it', style: 'destructive', onPress: () => end(committee) },
      ],
    })
  return (
    <Card>
      <Text numberOfLines={2} style={face(look, 'bold', 17, { lineHeight: 22 })}>
        {name}
      </Text>
      <Hideable amounts={amounts}>
        <View style={styles.facts}>
          <Soft text={turn > 0 ? `Turn ${turn} of ${members} · ${each}` : `${members} members · ${each}`} />
          {turn === 0 && <Soft text={`Starts ${dayNear(committee.startsOn, today)}`} />}
          {myTurn !== null && <Soft text={yourTurnLine(committee, myTurn, today, amounts.write)} />}
        </View>
      </Hideable>
      <Turns members={members} paid={paid} turn={turn} />
      {turn > 0 && (
        <View style={styles.paid}>
          <DidIt
            words="Paid this turn"
            state={paid.includes(turn) ? 'done' : 'todo'}
            onPress={() => markPaid(committee, turn)}
          />
        </View>
      )}
      {!cards.isBusy(id) && <LinkText tone="quiet" label="End this committee" onPress={askToEnd} />}
      <ErrorLine text={cards.errorOf(id) ?? paidError(id, turn)} />
    </Card>
  )
}

/** A mark for each turn: filled once it is paid. */
function Turns({ members, paid, turn }: { members: number; paid: number[]; turn: number }) {
  const look = useNotebook()
  // Used for unpaid turns only. With turn 3 of 5, ring 3 gets inkSoft, 4 and 5 get line, and a
  // missed 1 or 2 gets lineStrong.
  const ringOf = (at: number) => (at === turn ? look.inkSoft : at > turn ? look.line : look.lineStrong)
  return (
    <View role="img" aria-label={`${paid.length} of ${members} turns marked paid`} style={styles.turns}>
      {Array.from({ length: members }, (_, place) => place + 1).map((at) => (
        <View
          key={at}
          style={[
            styles.mark,
            paid.includes(at) ? { backgroundColor: look.ink, borderColor: look.ink } : { borderColor: ringOf(at) },
          ]}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  facts: { gap: 3, marginTop: 6 },
  turns: { flexDirection: 'row', flexWrap: 'wrap', gap: 7, marginVertical: 14 },
  mark: { width: 13, height: 13, borderRadius: 7, borderWidth: 2 },
  paid: { alignItems: 'flex-start', marginBottom: 14 },
})
