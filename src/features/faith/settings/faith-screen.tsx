import { Redirect } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { FAITH_ENABLED } from '@/core/switches'
import { useParams } from '@/core/use-params'
import { Card, Chip, PageHeader, QuietButton, SwitchRow } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { opening } from '@/ui/screen/open-path'
import { ChipRow, ErrorLine, goBack, LinkText, SectionLabel, Soft, useLastPress } from '@/ui/screen-kit'
import { settingsAt } from '../faith-store'
import { islamicDate, islamicLabel, nearestRamadan } from '../islamic-dates'
import { placeOf } from '../prayers/prayer-times'
import { CitySheet } from './city-sheet'
import { DeleteSheet, type Kind, PRIVACY, TurnOnSheet } from './faith-sheets'
import { PrayerSettings } from './prayer-settings'
import { RamadanYearCard } from './ramadan-year-card'
import { RoutineTimes, TIMES } from './routine-times'
import { useFaithSettings } from './use-faith-settings'

const NOT_SAVED = "Didn't save. Try again"
const MOONS = [
  [-1, 'Minus 1 day'],
  [0, 'Same'],
  [1, 'Plus 1 day'],
] as const

/** What the app shows of somebody's faith, to them alone. All of it begins switched off. */
export default function FaithScreen() {
  const look = useNotebook()
  const uid = useUserId()
  const today = useToday()
  const { city } = useParams<{ city?: string }>()
  const { load, ...controls } = useFaithSettings(uid)
  const [sheet, setSheet] = useState<'on' | 'delete' | 'city' | null>(city === '1' ? 'city' : null)
  /** Stays while the sheet slides away. */
  const [kind, setKind] = useState<Kind>('ramadan')
  const { settings, years, apply, show, errorOf } = controls
  const times = useLastPress<boolean>(TIMES)
  if (!FAITH_ENABLED || load.data?.state === 'missing') return <Redirect href="/settings" />

  const open = (next: 'on' | 'delete', of: Kind) => {
    setKind(of)
    setSheet(next)
  }
  const close = () => setSheet(null)
  const place = settings && placeOf(settings)
  const date = settings && islamicDate(today, { moonShift: settings.moonShift, ramadan: nearestRamadan(years, today) })
  const past = years.filter(({ firstFastOn }) => firstFastOn <= today)
  const list = opening('/prayer-qaza')
  /** The list's page would lead back here where that can't be stored. */
  const hasList = load.data?.state === 'ready' && load.data.value.settings.qazaOn

  return (
    <>
      <Page
        header={<PageHeader eyebrow="Settings" title="Faith" onBack={() => goBack('/settings')} />}
        load={load}
        failed="Couldn't load your choices"
      >
        {settings && (
          <>
            <SectionLabel text="Ramadan" />
            <Card>
              <SwitchRow
                title="Show Ramadan on my Day page"
                value={settings.ramadanOn}
                onChange={(on) => (on ? open('on', 'ramadan') : void apply('ramadan', { ramadanOn: false }))}
              />
              {settings.ramadanOn && <RoutineTimes uid={uid} years={years} />}
              <ErrorLine text={times.errorOf(uid) ?? errorOf('ramadan')} />
            </Card>
            {settings.ramadanOn && (
              <RamadanYearCard uid={uid} years={years} onTimesFailed={() => times.say(uid, NOT_SAVED)} />
            )}
            {past.map(({ hijriYear }) => {
              const lookBack = opening(`/your-ramadan?year=${hijriYear}`)
              const label = `Your Ramadan ${hijriYear}`
              return lookBack && <LinkText key={hijriYear} label={label} onPress={lookBack} style={styles.link} />
            })}

            <SectionLabel text="Prayers" />
            <Card>
              <SwitchRow
                title="Show prayers on my Day page"
                value={settings.prayerOn}
                onChange={(on) => (on ? open('on', 'prayers') : void apply('prayers', { prayerOn: false }))}
              />
              {settings.prayerOn && (
                <>
                  <SwitchRow
                    title="Show Jumu'ah on Fridays"
                    value={settings.jumuahOn}
                    onChange={(on) => void apply('prayers', { jumuahOn: on })}
                  />
                  <SwitchRow
                    title="Keep a list of prayers I'd like to make up"
                    value={settings.qazaOn}
                    onChange={(on) => void apply('prayers', { qazaOn: on })}
                  />
                  {settings.qazaOn && hasList && list && <LinkText label="Open my list" onPress={list} />}
                </>
              )}
              <ErrorLine text={errorOf('prayers')} />
            </Card>

            {(settings.ramadanOn || settings.prayerOn) && (
              <>
                <SectionLabel text="My city" />
                <Card>
                  <Soft text={place?.name ?? 'Only needed for suhoor, iftar and prayer times.'} />
                  <LinkText label={place ? 'Change my city' : 'Choose my city'} onPress={() => setSheet('city')} />
                  <ErrorLine text={errorOf('city')} />
                </Card>
              </>
            )}
            {settings.prayerOn && place && (
              <PrayerSettings place={place} settings={settings} years={years} apply={apply} errorOf={errorOf} />
            )}

            <SectionLabel text="Islamic date" />
            <Card>
              <SwitchRow
                title="Show the Islamic date on my Day page"
                line={date ? islamicLabel(date) : undefined}
                value={settings.hijriOn}
                onChange={(on) => void apply('date', { hijriOn: on })}
              />
              {settings.hijriOn && (
                <>
                  <Text style={[kicker(look), styles.kicker]}>My moon is about</Text>
                  <ChipRow>
                    {MOONS.map(([moonShift, label]) => (
                      <Chip
                        small
                        key={label}
                        label={label}
                        selected={settings.moonShift === moonShift}
                        onPress={() => void apply('date', { moonShift })}
                      />
                    ))}
                  </ChipRow>
                  <SwitchRow
                    title="Mark Shab-e-Barat"
                    value={settings.shabEBarat}
                    onChange={(on) => void apply('date', { shabEBarat: on })}
                  />
                </>
              )}
              <ErrorLine text={errorOf('date')} />
            </Card>

            <SectionLabel text="Your notes" />
            <QuietButton tone="danger" label="Delete my Ramadan notes" onPress={() => open('delete', 'ramadan')} />
            <QuietButton
              tone="danger"
              label="Delete my prayer log"
              onPress={() => open('delete', 'prayers')}
              style={styles.button}
            />
            <Soft size={13} text={PRIVACY} style={styles.foot} />
          </>
        )}
      </Page>
      <TurnOnSheet uid={uid} kind={kind} visible={sheet === 'on'} onClose={close} onSaved={show} />
      <DeleteSheet uid={uid} kind={kind} visible={sheet === 'delete'} onClose={close} />
      <CitySheet
        visible={sheet === 'city' && settings !== null}
        onClose={close}
        place={place}
        onChoose={(chosen) => apply('city', settingsAt(chosen))}
      />
    </>
  )
}

const styles = StyleSheet.create({
  kicker: { marginTop: 14, marginBottom: 8 },
  button: { marginTop: 10 },
  link: { minHeight: 44 },
  foot: { marginTop: 20, textAlign: 'center' },
})
