import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { dateNear } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Hideable } from '@/features/money/hideable'
import type { Amounts } from '@/features/money/use-amounts'
import { Card, Rule } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, RowError, Soft } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { type Bill, canSettle, inPartOrder, type Part } from './bill-rules'
import type { Bills } from './use-bills'

type Props = {
  bill: Bill
  uid: string
  today: string
  /** May close and delete it. */
  canManage: boolean
  nameOf: (userId: string) => string
  amounts: Amounts
  bills: Bills
}

export function BillCard({ bill, uid, today, canManage, nameOf, amounts, bills }: Props) {
  const look = useNotebook()
  const paid = `${within(nameOf(bill.paidBy))} paid ${amounts.write(bill.totalMinor, bill.currency)}`
  return (
    <Card>
      <Text role="heading" aria-level={3} style={face(look, 'bold', 16, { lineHeight: 22 })}>
        {bill.title}
      </Text>
      <Hideable amounts={amounts}>
        <Soft size={13.5} text={`${paid}, ${dateNear(createdDay(bill.createdAt), today)}`} style={styles.paid} />
      </Hideable>
      {inPartOrder(bill, nameOf).map((part) => (
        <View key={part.userId}>
          <Rule />
          <PartRow {...{ bill, part, uid, amounts, bills }} name={nameOf(part.userId)} />
          <RowError key={bill.id} text={bills.partErrorOf(bill, part)} />
        </View>
      ))}
      <ErrorLine text={bills.errorOf(bill)} />
      {canManage && (
        <>
          <Rule />
          <Manage bill={bill} bills={bills} />
        </>
      )}
    </Card>
  )
}

type PartProps = Pick<Props, 'bill' | 'uid' | 'amounts' | 'bills'> & { part: Part; name: string }

function PartRow({ bill, part: { userId, shareMinor, isSettled }, uid, amounts, bills, name }: PartProps) {
  const look = useNotebook()
  // Of an amount smaller than its number of people, some have no part.
  const mayMark = shareMinor > 0 && canSettle(bill, userId, uid)
  const word = userId === bill.paidBy ? 'Paid the bill' : isSettled ? 'Settled' : null
  return (
    <View style={styles.part}>
      <Text numberOfLines={2} style={face(look, 'medium', 15, styles.name)}>
        {name}
      </Text>
      <View style={styles.end}>
        <Hideable amounts={amounts}>
          <Text style={face(look, 'semibold', 15, styles.amount)}>{amounts.write(shareMinor, bill.currency)}</Text>
        </Hideable>
        <View style={styles.state}>
          {bills.isMarking(bill, userId) ? (
            <ActivityIndicator size="small" color={look.inkSoft} />
          ) : (
            <>
              {word && <Soft size={13} text={word} />}
              {mayMark && (
                <LinkText
                  tone={isSettled ? 'quiet' : 'amber'}
                  label={isSettled ? 'Undo' : 'Settle'}
                  spoken={isSettled ? `Undo settled for ${name}` : `Mark settled for ${name}`}
                  disabled={bills.isManaging(bill)}
                  onPress={() => void bills.mark(bill, userId, !isSettled)}
                />
              )}
            </>
          )}
        </View>
      </View>
    </View>
  )
}

function Manage({ bill, bills }: Pick<Props, 'bill' | 'bills'>) {
  const look = useNotebook()
  const close = () =>
    confirmAction(
      'Close this bill?',
      'It leaves the list for everyone, and anything not settled on it stops counting.',
      'Close bill',
      () => void bills.close(bill),
      false,
    )
  const remove = () =>
    confirmAction(
      'Delete this bill?',
      "It's removed for everyone in the circle. This can't be undone.",
      'Delete',
      () => void bills.remove(bill),
    )
  return (
    <View style={styles.manage}>
      {bills.isManaging(bill) ? (
        <ActivityIndicator size="small" color={look.inkSoft} />
      ) : (
        <>
          <LinkText tone="quiet" label="Close bill" spoken="Close this bill" disabled={bills.isBusy} onPress={close} />
          <LinkText tone="danger" label="Delete" spoken="Delete this bill" disabled={bills.isBusy} onPress={remove} />
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  paid: { marginTop: 2 },
  // Where a name would be cut down to a few letters, the rest goes below it.
  part: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, rowGap: 2 },
  // What doesn't fit beside a name goes below it.
  name: { flexGrow: 1, flexShrink: 1, flexBasis: 'auto', lineHeight: 21 },
  end: { flexDirection: 'row', alignItems: 'center', gap: 12, marginLeft: 'auto', minHeight: 21 },
  amount: { lineHeight: 21, fontVariant: ['tabular-nums'] },
  state: { minWidth: 88, flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 10 },
  manage: { flexDirection: 'row', alignItems: 'center', gap: 20, minHeight: 20 },
})
