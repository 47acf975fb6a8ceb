import { useRef } from 'react'
import { ActivityIndicator, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { ChatFacts, ToolPanel } from '@/core/chat-places'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { canModerate } from '@/features/circles/members/members-store'
import { Hideable } from '@/features/money/hideable'
import { usePrefs } from '@/features/money/prefs-store'
import { type Amounts, useAmounts } from '@/features/money/use-amounts'
import { Foot } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { QuietButton, Rule } from '@/ui/notebook-kit'
import { RecyclingList, type RecyclingListRef } from '@/ui/recycling-list'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { useOnceStill } from '@/ui/use-once-still'
import { useRoomFor } from '@/ui/use-room'
import { BillCard } from './bill-card'
import { BillForm, BillFormFoot } from './bill-form'
import { type Balance, type Bill, balanceSentence, byPerson } from './bill-rules'
import { useBillForm } from './use-bill-form'
import { useBills } from './use-bills'

/** Over a circle's chat: who owes whom, and what was paid for one another. */
export const BillsPanel = ({ visible, onClose, ...chat }: ChatFacts & ToolPanel) => (
  <Sheet bare visible={visible} onClose={onClose}>
    <CircleBills uid={chat.uid} circleId={chat.chat.id} leads={canModerate(chat.role)} />
  </Sheet>
)

/** With less left above the keyboard, the title would take the place of what is typed. */
const ROOM_FOR_TITLE = 450

type Props = { uid: string; circleId: string; leads: boolean }

function CircleBills({ uid, circleId, leads }: Props) {
  const look = useNotebook()
  const today = useToday()
  const { height } = useWindowDimensions()
  const { bottom } = useSafeAreaInsets()
  const roomy = useRoomFor(ROOM_FOR_TITLE)
  const { data: money, failed: noPrefs } = usePrefs()
  const prefs = money?.state === 'ready' ? money.value : null
  const amounts = useAmounts(prefs?.options.hideAmounts ?? true)
  const bills = useBills(circleId, uid)
  const form = useBillForm(circleId, uid, bills, prefs?.currency?.toUpperCase() ?? null)

  const list = useRef<RecyclingListRef<Bill>>(null)

  const { load, data } = bills
  const shown = load.failed || !(money || noPrefs) ? null : data
  const nameOf = (userId: string) => {
    if (userId === uid) return 'You'
    const member = data?.members.find(({ id }) => id === userId)
    return member?.displayName ?? data?.balances.find((one) => one.userId === userId)?.name ?? 'Someone'
  }
  const begin = () => {
    form.open()
    list.current?.scrollToOffset({ offset: 0, animated: false })
  }
  return (
    <View style={[styles.room, { height: 0.84 * height }]}>
      {(roomy || !form.isOpen) && (
        <View style={styles.head}>
          <View style={styles.title}>
            <SheetTitle text="Bills" />
          </View>
          {data && !form.isOpen && <QuietButton icon="add" label="New bill" onPress={begin} />}
        </View>
      )}
      <RecyclingList
        ref={list}
        data={shown?.bills ?? []}
        ListHeaderComponent={
          <>
            <Soft
              size={13.5}
              text="This keeps track of who owes whom. No money moves through Wendlow."
              style={styles.line}
            />
            {form.isOpen && (
              <>
                <BillForm uid={uid} bill={form} />
                <Rule />
              </>
            )}
            {shown && <Balances balances={shown.balances} hasBills={shown.bills.length > 0} amounts={amounts} />}
          </>
        }
        ListEmptyComponent={
          load.failed ? (
            <LoadError compact title="Couldn't load the bills" onRetry={load.reload} />
          ) : bills.isMissing ? (
            <Soft text="Bills aren't available yet." />
          ) : !shown ? (
            <ActivityIndicator color={look.inkSoft} style={styles.waiting} />
          ) : form.isOpen ? null : (
            <EmptyState
              icon="receipt-outline"
              title="No bills yet."
              subtitle="Add one after a dinner, a trip or a shared taxi."
            />
          )
        }
        renderItem={({ item }) => (
          <BillCard
            bill={item}
            canManage={leads || item.createdBy === uid}
            {...{ uid, today, nameOf, amounts, bills }}
          />
        )}
        contentContainerStyle={{ paddingHorizontal: 20, paddingBottom: bottom + 20 }}
      />
      <Foot
        foot={form.isOpen && <BillFormFoot bill={form} />}
        error={form.isOpen ? form.error : null}
        style={[styles.foot, { borderTopColor: look.line, paddingBottom: bottom + 14 }]}
      />
    </View>
  )
}

type BalancesProps = { balances: Balance[]; hasBills: boolean; amounts: Amounts }

function Balances({ balances: now, hasBills, amounts }: BalancesProps) {
  // They get shorter above the parts that are settled one right after another.
  const before = useOnceStill(now)
  const balances = hasBills && now.length < before.length ? before : now
  /** What is so by now. */
  const sentenceFor = ({ userId, currency }: Balance) => {
    const open = now.find((one) => one.userId === userId && one.currency === currency)
    return open ? balanceSentence(open, amounts.write) : `Nothing open in ${currency}.`
  }
  const look = useNotebook()
  if (balances.length === 0) {
    return hasBills && <Soft text="Nothing open between you and anyone here." style={styles.balances} />
  }
  return (
    <View style={styles.balances}>
      {byPerson(balances).map(([first, ...more]) => {
        if (!first) return null
        return (
          <View key={first.userId} style={styles.balance}>
            <Text role="heading" aria-level={2} style={kicker(look)}>{`Between you and ${first.name}`}</Text>
            {[first, ...more].map((balance) => (
              <Hideable key={balance.currency} amounts={amounts}>
                <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>{sentenceFor(balance)}</Text>
              </Hideable>
            ))}
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  // The keyboard takes its room from the list.
  room: { flexShrink: 1 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 40, paddingHorizontal: 20 },
  title: { flex: 1 },
  line: { marginTop: 6, marginBottom: 16 },
  waiting: { marginVertical: 32 },
  balances: { gap: 12, marginTop: 2, marginBottom: 18 },
  balance: { gap: 2 },
  foot: { borderTopWidth: 1, paddingHorizontal: 20, paddingTop: 12 },
})
