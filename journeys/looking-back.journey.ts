import { holdAnswer } from './hold-answer.ts'
import { journey } from './stage.ts'

const dayAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)

journey('More than a year of days in a row counts the same everywhere, and stands in its years', async (stage) => {
  const { page, person, open, see, press, write, offline } = stage
  const pages = Array.from({ length: 400 }, (_, ago) => ({
    user_id: person.id,
    date: dayAgo(ago),
    content: '<p>Two words</p>',
    mood: 'happy',
  }))
  const { error } = await person.client.from('journal_entries').insert(pages)
  if (error) throw error

  await open('/')
  await see('Best 400')
  await see(/^400$/)
  await open('/journal')
  await see(/^400$/)
  await press('Progress')
  await see(/^400 days in your current streak\./)
  await page.goBack()
  await press(/^Year$/)
  await see(/days? logged/)

  // Whoever steps on quickly must not be shown an earlier answer.
  const [now, before] = [Number(dayAgo(0).slice(0, 4)), Number(dayAgo(399).slice(0, 4))]
  const countOf = (year: number) => pages.filter(({ date }) => date.startsWith(`${year}`)).length
  const late = await holdAnswer(stage, new RegExp(`journal_entries.*${now - 3}-01-01`))
  for (let year = now; year > now - 3; year -= 1) await press('The year before')
  for (let year = now - 3; year < before; year += 1) await press('The year after')
  await see(new RegExp(`^${countOf(before)} days? logged`))
  await late()
  await see(new RegExp(`^${countOf(before)} days? logged`))

  await press(/^31 December$/)
  await see('Two words')
  await press('Open this day')
  await page.waitForURL(`**/diary?date=${before}-12-31`)
  // Without a connection the year knows what was just saved there.
  await write('Your page', 'Brand new words')
  await press('Save')
  await see(/days logged/)
  await offline()
  await press(/^31 December$/)
  await see('Brand new words')
})
