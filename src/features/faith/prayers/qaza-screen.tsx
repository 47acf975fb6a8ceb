import { Redirect } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { FAITH_ENABLED } from '@/core/switches'
import { Icon } from '@/ui/icon'
import { Sheet, toast } from '@/ui/motion-kit'
import { Card, Chip, HeaderAction, PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Pressable } from '@/ui/pressable'
import { ChipRow, goBack, RowError, SheetTitle, Soft, useAction, useLastPress } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { DateStepper } from '../date-stepper'
import { PRAYER_LABEL, QAZA_PRAYERS, type QazaPrayer } from '../faith-keys'
import { addQaza, deleteQaza, loadQaza, type Qaza, setQazaMadeUp } from '../faith-store'
import { useFaith } from '../use-faith'

const NOT_SAVED = "Didn't save. Try again"
const OLDEST_DAYS = 3650

/** Prayers that somebody would like to make up. */
export default function QazaScreen() {
  const uid = useUserId()
  const faith = useFaith(uid)
  const load = useLoad(FAITH_ENABLED && uid ? `qaza:${uid}` : null, () => loadQaza(uid), ['prayer_qaza'], 'qaza')
  const madeUp = useLastPress<boolean>('prayers made up', {
    failed: NOT_SAVED,
    stored: (id, on) =>
      load.change((now) =>
        withValue(now, (all) =>
          all.map((one) => (one.id === id ? { ...one, madeUpAt: on ? new Date().toISOString() : null } : one)),
        ),
      ),
  })
  const [adding, setAdding] = useState(false)
  const settings = faith.data?.state === 'ready' ? faith.data.value.settings : null
  if (!FAITH_ENABLED || faith.data?.state === 'missing') return <Redirect href="/" />
  if (settings && !(settings.prayerOn && settings.qazaOn)) return <Redirect href="/faith" />
  const items = load.data?.state === 'ready' ? load.data.value : null
  return (
    <>
      <Page
        header={
          <PageHeader
            title="Prayers to make up"
            onBack={() => goBack('/faith')}
            right={items && <HeaderAction icon="add" label="Add one" showLabel onPress={() => setAdding(true)} />}
          />
        }
        load={load}
        failed="Couldn't load your list"
      >
        {items && (
          <Card>
            <StillRows empty={<Soft text="Nothing on your list." />}>
              {items.map((item) => (
                <Row key={item.id} uid={uid} item={item} madeUp={madeUp} load={load} />
              ))}
            </StillRows>
          </Card>
        )}
        {items && <Soft size={13} text="Only you can see this list." style={styles.foot} />}
      </Page>
      <AddSheet uid={uid} visible={adding} onClose={() => setAdding(false)} />
    </>
  )
}

type RowProps = {
  uid: string
  item: Qaza
  madeUp: ReturnType<typeof useLastPress<boolean>>
  load: { reload: () => Promise<void>; readBefore: string | null }
}

function Row({ uid, item, madeUp, load }: RowProps) {
  const look = useNotebook()
  const action = useAction()
  const label = PRAYER_LABEL[item.prayer]
  const isMadeUp = madeUp.shown(item.id, item.madeUpAt !== null, load.readBefore)
  const isBusy = action.busy !== null
  const remove = async () => {
    const options = { failed: NOT_SAVED, feel: 'tap', after: load.reload } as const
    if (!(await action.run('delete', () => deleteQaza(item.id), options))) return
    toast.show({ text: `${label} deleted.`, undo: () => addQaza(uid, item) })
  }
  return (
    <View>
      <View style={[styles.row, isBusy && styles.leaving]}>
        <View style={styles.fill}>
          <Text style={face(look, 'semibold', 15, { lineHeight: 21, color: isMadeUp ? look.inkSoft : look.ink })}>
            {label}
          </Text>
          {item.owedOn && <Soft size={13} text={dateWords(item.owedOn, 'shortDayAndYear')} />}
        </View>
        <Chip
          small
          label="Made up"
          spoken={`${label} made up`}
          selected={isMadeUp}
          disabled={isBusy}
          onPress={() => void madeUp.press(item.id, isMadeUp, !isMadeUp, (on) => setQazaMadeUp(item.id, on))}
        />
        <Pressable
          role="button"
          aria-label={`Delete ${label}`}
          hitSlop={12}
          disabled={isBusy || madeUp.isWriting(item.id)}
          onPress={() => void remove()}
        >
          <Icon name="trash-outline" size={18} color={look.inkSoft} />
        </Pressable>
      </View>
      <RowError text={action.error ?? madeUp.errorOf(item.id)} />
    </View>
  )
}

const EMPTY = { prayer: null as QazaPrayer | null, owedOn: null as string | null }

function AddSheet({ uid, visible, onClose }: { uid: string; visible: boolean; onClose: () => void }) {
  const look = useNotebook()
  const today = useToday()
  const key = `wendlow:faith:draft:qaza:${uid}`
  const action = useAction({ form: key, shown: visible })
  const draft = useDraft(key, EMPTY, 'prayer_qaza', visible)
  const { prayer, owedOn } = draft.value
  // What couldn't be saved may have arrived after all: then the form is empty.
  const begin = useEffectEvent(() => action.say(null))
  useEffect(() => {
    if (visible) begin()
  }, [visible])
  const add = () => {
    if (!prayer) return
    void action.run('add', () => draft.save((_, id) => addQaza(uid, { id, prayer, owedOn })), {
      failed: NOT_SAVED,
      close: onClose,
    })
  }
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      error={action.error}
      foot={<PrintedButton label="Add one" disabled={!prayer} loading={action.busy !== null} onPress={add} />}
    >
      <SheetTitle text="Add one" />
      <Text style={[kicker(look), styles.kicker]}>Prayer</Text>
      <ChipRow>
        {QAZA_PRAYERS.map((key) => (
          <Chip
            key={key}
            label={PRAYER_LABEL[key]}
            selected={key === prayer}
            onPress={() => draft.change({ prayer: key })}
          />
        ))}
      </ChipRow>
      <Text style={[kicker(look), styles.kicker]}>Date</Text>
      <ChipRow>
        <Chip label="No date" selected={!owedOn} onPress={() => draft.change({ owedOn: null })} />
        <Chip label="Add a date" selected={!!owedOn} onPress={() => draft.change({ owedOn: owedOn ?? today })} />
      </ChipRow>
      {owedOn && (
        <View style={styles.date}>
          <DateStepper
            date={owedOn}
            from={shiftDay(today, -OLDEST_DAYS)}
            to={today}
            onChange={(date) => draft.change({ owedOn: date })}
          />
        </View>
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, minHeight: 52 },
  leaving: { opacity: 0.5 },
  fill: { flex: 1 },
  foot: { marginTop: 14, textAlign: 'center' },
  kicker: { marginTop: 18, marginBottom: 8 },
  date: { marginTop: 10 },
})
