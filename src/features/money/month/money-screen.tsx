import { type ComponentRef, type RefObject, useRef, useState } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { isMonth, monthOf, parseDay } from '@/core/days'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { ListPage } from '@/ui/list-page'
import { Sheet } from '@/ui/motion-kit'
import { Card, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import type { RecyclingListRef } from '@/ui/recycling-list'
import { go, LinkText, MonthMover, Soft } from '@/ui/screen-kit'
import { categoryFor, isBuiltIn, type MoneyCategory } from '../categories'
import { useAmounts } from '../use-amounts'
import { QuickAddCard } from './add/quick-add-card'
import { BillsCard } from './bills-card'
import { CategoryCard } from './category-card'
import { DayCard } from './day-card'
import { DueSection } from './due-section'
import { byDay, type DayEntries, monthFigures, monthWord } from './month-figures'
import { CurrencyChoice } from './settings/currency-choice'
import { MoneySettings } from './settings/money-settings'
import { OwnCategories } from './settings/own-categories'
import { SideBySide } from './side-by-side'
import { SummaryCard } from './summary-card'
import { useMonth } from './use-month'
import { useSettings } from './use-settings'
import { WelcomeNote } from './welcome-note'

type Asked = { date?: string; month?: string; add?: string }

/** Money of a month. Links name a day ("?date=2026-05-01"), a month ("?month=2026-05"), or ask to add ("?add=1"). */
export default function MoneyScreen() {
  const { date, month, add } = useParams<Asked>()
  const day = parseDay(date)
  const asked = day ? monthOf(day) : isMonth(month) ? month : null
  return <MoneyMonth key={`${day} ${asked}`} day={day} asked={asked} adds={add === '1'} />
}

type Props = { day: string | null; asked: string | null; adds: boolean }

function MoneyMonth({ day, asked, adds }: Props) {
  const uid = useUserId()
  const today = useToday()
  const thisMonth = monthOf(today)
  /** Null is this month, also when it becomes the next. */
  const [chosen, setChosen] = useState(asked)
  const month = chosen !== null && chosen < thisMonth ? chosen : thisMonth
  const isNow = month === thisMonth
  const data = useMonth(uid, today, month)
  const [sheet, setSheet] = useState<'settings' | 'currency' | 'categories' | null>(null)
  const settings = useSettings(uid, data.prefs)
  const onSheet = useSettings(uid, data.prefs, sheet !== null)
  const { prefs } = settings
  const amounts = useAmounts(prefs?.options.hideAmounts ?? true, true)
  const [only, setOnly] = useState<string | null>(null)
  const [settles, setSettles] = useState(false)
  const list = useRef<RecyclingListRef<DayEntries>>(null)
  const field = useRef<ComponentRef<typeof TextInput>>(null)

  const own = data.categories.data?.state === 'ready' ? data.categories.data.value : null
  const categoryOf = (key: string): MoneyCategory =>
    own || isBuiltIn(key) ? categoryFor(key, own ?? []) : { key, label: 'Your category', emoji: '🏷️', custom: true }
  const { entries } = data
  const figures = entries && monthFigures(entries, data.monthBefore, prefs?.currency ?? null)
  const filter = figures?.categories.some(({ category }) => category === only) ? only : null
  const days = prefs && entries ? byDay(filter ? entries.filter(({ category }) => category === filter) : entries) : []
  const place = days.findIndex(({ id }) => id === day)
  const showDay = useShowDay(list, place)

  const close = () => setSheet(null)
  const open = (next: typeof sheet) => () => {
    onSheet.forget()
    setSheet(next)
  }
  const showTop = () => list.current?.scrollToOffset({ offset: 0, animated: true })
  const writeAmount = () => {
    showTop()
    field.current?.focus()
  }

  if (data.isMissing) {
    return (
      <Page header={<PageHeader title="Money" eyebrow="Private to you" />}>
        <Card>
          <Soft text="Money isn't ready on your account yet. It'll appear here soon." />
        </Card>
      </Page>
    )
  }
  return (
    <>
      <ListPage
        ref={list}
        header={
          <PageHeader
            title="Money"
            eyebrow="Private to you"
            right={
              prefs?.currency && <HeaderAction icon="settings-outline" label="Settings" onPress={open('settings')} />
            }
          />
        }
        together
        load={data.load}
        above={
          prefs && (
            <>
              {data.recent && <WelcomeNote uid={uid} today={today} recent={data.recent} />}
              {prefs.currency ? (
                <>
                  <QuickAddCard
                    uid={uid}
                    currency={prefs.currency}
                    today={today}
                    asked={day}
                    month={data}
                    options={prefs.options}
                    categoryOf={categoryOf}
                    amounts={amounts}
                    field={field}
                    opensField={adds}
                    isStill={settles}
                    onAdded={showTop}
                  />
                  <View style={styles.links}>
                    <LinkText tone="quiet" label={`Currency: ${prefs.currency}`} onPress={open('currency')} />
                    {data.categories.data?.state !== 'missing' && (
                      <LinkText tone="quiet" label="Your categories" onPress={open('categories')} />
                    )}
                  </View>
                </>
              ) : (
                <Card>
                  <CurrencyChoice title="Which currency do you use most?" settings={settings} />
                </Card>
              )}
              <View style={styles.month}>
                <MonthMover
                  value={month}
                  max={thisMonth}
                  onChange={(next) => {
                    setChosen(next < thisMonth ? next : null)
                    setOnly(null)
                  }}
                />
              </View>
              {isNow && (
                <DueSection
                  uid={uid}
                  today={today}
                  month={data}
                  categoryOf={categoryOf}
                  amounts={amounts}
                  onSettle={() => setSettles(true)}
                />
              )}
              {figures && entries.length > 0 && <SummaryCard month={month} figures={figures} amounts={amounts} />}
              {entries?.length === 0 && !(isNow && prefs.currency) && (
                <Card>
                  <Soft text="Nothing added for this month." />
                </Card>
              )}
              {figures && figures.categories.length > 0 && (
                <CategoryCard
                  figures={figures}
                  categoryOf={categoryOf}
                  amounts={amounts}
                  only={filter}
                  onOnly={setOnly}
                />
              )}
              {!!data.bills?.length && <BillsCard bills={data.bills} today={today} amounts={amounts} />}
              {figures && (
                <SideBySide
                  uid={uid}
                  today={today}
                  entries={entries}
                  moods={data.moods}
                  currency={figures.currency}
                  span={isNow ? 'this month' : `in ${monthWord(month)}`}
                  amounts={amounts}
                  settings={settings}
                />
              )}
              {filter && (
                <View style={styles.filter}>
                  <Soft text={`Showing ${categoryOf(filter).label} only`} style={styles.filterWords} />
                  <LinkText label="Show all" onPress={() => setOnly(null)} />
                </View>
              )}
            </>
          )
        }
        empty={
          isNow &&
          !!prefs?.currency && {
            icon: 'wallet-outline',
            title: 'Nothing added this month',
            subtitle: 'Two taps: an amount, then what it was for.',
            action: { label: 'Add what you spent', onPress: writeAmount },
          }
        }
        data={days}
        onCommitLayoutEffect={showDay}
        renderItem={({ item }) => (
          <DayCard day={item} today={today} isAsked={item.id === day} categoryOf={categoryOf} amounts={amounts} />
        )}
        ListFooterComponent={prefs ? <Foot /> : null}
      />
      <Sheet visible={sheet !== null} onClose={close}>
        {sheet === 'settings' && prefs && (
          <MoneySettings
            prefs={prefs}
            settings={onSheet}
            data={data}
            month={month}
            categoryOf={categoryOf}
            amounts={amounts}
            onOpen={(next) => open(next)()}
          />
        )}
        {sheet === 'currency' && (
          <CurrencyChoice
            title="Your currency"
            settings={onSheet}
            onChosen={() => setSheet((now) => (now === 'currency' ? null : now))}
          />
        )}
        {sheet === 'categories' && <OwnCategories uid={uid} categories={data.categories} />}
      </Sheet>
    </>
  )
}

/** Scrolls to the day that a link has asked for, once the list has its rows: they wait for what stands above them. */
function useShowDay(list: RefObject<RecyclingListRef<DayEntries> | null>, place: number) {
  const shown = useRef(false)
  return () => {
    if (shown.current || !list.current?.props.data?.[place]) return
    shown.current = true
    requestAnimationFrame(() => void list.current?.scrollToIndex({ index: place, viewOffset: -12, animated: true }))
  }
}

const Foot = () => (
  <View style={styles.foot}>
    <View style={styles.links}>
      {hasPath('/money-owe') && <LinkText label="Lent and borrowed" onPress={() => go('/money-owe')} />}
      {hasPath('/money-committee') && <LinkText label="Committees" onPress={() => go('/money-committee')} />}
    </View>
    <Soft size={13} text="Private to you. Never shared, never sent anywhere." style={styles.promise} />
  </View>
)

const styles = StyleSheet.create({
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 22, rowGap: 14, marginBottom: 20 },
  month: { marginBottom: 14 },
  filter: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 6 },
  filterWords: { flex: 1 },
  foot: { marginTop: 12 },
  promise: { textAlign: 'center' },
})
