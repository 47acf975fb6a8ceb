import { coverage, getLocale, readyLocales, setLocale, t } from './texts'

test('a text is filled from its values, and an unknown key shows itself', () => {
  expect(t('tabs.today')).toBe('Today')
  expect(t('no.such.key')).toBe('no.such.key')
  expect(t.plural(2, 'no.such')).toBe('no.such_other')
})

test('only English is offered, and another locale falls back to it', () => {
  expect(readyLocales().map((locale) => locale.key)).toEqual(['en'])
  expect(coverage('ur-Latn')).toBe(0)
  setLocale('ur-Latn')
  expect(getLocale()).toBe('ur-Latn')
  expect(t('tabs.today')).toBe('Today')
  setLocale('en')
})
