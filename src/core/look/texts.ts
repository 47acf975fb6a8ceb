import { useSyncExternalStore } from 'react'
import { store } from '@/platform/store'
import { en, romanUrdu } from './texts/table'

const LOCALE_KEY = 'wendlow.locale.v1'
const OFFERED_FROM = 0.9

export type Locale = 'en' | 'ur-Latn'
type Values = Record<string, string | number>

export type Translator = {
  (key: string, values?: Values): string
  plural: (count: number, base: string, values?: Values) => string
}

export const LOCALES: { key: Locale; name: string; own: string }[] = [
  { key: 'en', name: 'English', own: 'English' },
  { key: 'ur-Latn', name: 'Roman Urdu', own: 'Roman Urdu' },
]

const tables: Record<Locale, Record<string, string>> = { en, 'ur-Latn': romanUrdu }
const english: Record<string, string> = en
const translators = new Map<Locale, Translator>()
const listeners = new Set<() => void>()
let locale: Locale = 'en'

function fill(text: string, values: Values): string {
  return text.replace(/\{(\w+)\}/g, (written, name) => (Object.hasOwn(values, name) ? String(values[name]) : written))
}

function translatorOf(key: Locale): Translator {
  let translator = translators.get(key)
  if (!translator) {
    const find = (name: string) => tables[key][name] ?? english[name] ?? name
    translator = Object.assign((name: string, values?: Values) => (values ? fill(find(name), values) : find(name)), {
      plural: (count: number, base: string, values?: Values) =>
        fill(find(`${base}_${count === 1 ? 'one' : 'other'}`), { n: count, ...values }),
    })
    translators.set(key, translator)
  }
  return translator
}

function change(next: Locale) {
  locale = next
  for (const listener of listeners) listener()
}

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Looks a text up outside of drawing, or where a change of locale needn't redraw. */
export const t: Translator = Object.assign((key: string, values?: Values) => translatorOf(locale)(key, values), {
  plural: (count: number, base: string, values?: Values) => translatorOf(locale).plural(count, base, values),
})

export const getLocale = (): Locale => locale

export const useLocale = (): Locale => useSyncExternalStore(subscribe, getLocale, getLocale)

export const useT = (): Translator => translatorOf(useLocale())

export function setLocale(next: Locale) {
  if (next === locale) return
  store.set(LOCALE_KEY, next).catch(() => {})
  change(next)
}

/** The share of the English texts that a locale has. */
export function coverage(key: Locale): number {
  const total = Object.keys(en).length
  return total === 0 ? 0 : Object.values(tables[key]).filter(Boolean).length / total
}

export const readyLocales = () => LOCALES.filter(({ key }) => key === 'en' || coverage(key) >= OFFERED_FROM)

store.get(LOCALE_KEY).then(
  (stored) => {
    if (stored === 'ur-Latn' && locale !== stored) change(stored)
  },
  () => {},
)
