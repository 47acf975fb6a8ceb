import { newPerson } from '../../../backend/testing'
import { backend } from './backend'
import { hasRead } from './changed'
import { readDraft, writeDraft } from './drafts'
import { openDraft } from './form-draft'
import { addOnce } from './writes'

const EMPTY = { title: '', day: null as string | null }

async function opened(key: string) {
  const draft = openDraft(key, EMPTY)
  await draft.open()
  return draft
}

test('what was typed is there again, with the id of its row, until it is saved', async () => {
  const form = await opened('back')
  form.change({ title: 'Call' })
  const id = form.idFor()
  form.change({ title: 'Call ammi' })
  await new Promise((done) => setTimeout(done, 450))

  const again = await opened('back')
  expect(again.state()).toMatchObject({ value: { title: 'Call ammi', day: null }, restored: true })
  expect([again.idFor(), again.idFor('step')]).toEqual([id, form.idFor('step')])
  await again.drop()
  expect(again.state().value).toEqual(EMPTY)
  expect(again.idFor()).not.toBe(id)
  await again.drop()
  expect(await readDraft('back')).toBeNull()
})

test("a form's own note of what it has tried is there again", async () => {
  const form = openDraft('own note', { body: '', tried: { row: 0 } })
  await form.open()
  form.change({ body: 'Or milk', tried: { row: 1 } })
  await form.keep()
  const again = openDraft('own note', { body: '', tried: { row: 0 } })
  await again.open()
  expect(again.state().value).toEqual({ body: 'Or milk', tried: { row: 1 } })
})

test.each([
  ['words typed in place of an entry that is on its way', ['two'], 'two'],
  ['words typed behind it', ['onetwo'], 'two'],
  ['words that begin like it, typed once it was deleted', ['', 'on', 'one more'], 'one more'],
])('%s are the next entry', async (_, typed, title) => {
  const line = await opened('line')
  line.change({ title: 'one', day: '2026-03-01' })
  const id = line.idFor()
  await line.save(async () => {
    await new Promise((done) => setTimeout(done, 100))
    for (const words of typed) line.change({ title: words })
    return { ok: true }
  })
  expect(line.state().value).toEqual({ title, day: null })
  expect(line.idFor()).not.toBe(id)
  expect(await readDraft('line')).toMatchObject({ title, draftId: line.idFor() })
  await line.drop()
})

describe('a line that is pressed again while its words are on their way', () => {
  /** Each letter as it comes, and "⏎". `fails`: so many saves get no answer. */
  async function typing(
    text: string,
    fails = 0,
    change: (line: Awaited<ReturnType<typeof opened>>) => void = () => {},
  ) {
    const line = await opened('pressed again')
    const sent: string[] = []
    let left = fails
    let typed = () => {}
    const isTyped = new Promise<void>((done) => {
      typed = done
    })
    const press = () =>
      line.save(async ({ title }, id) => {
        sent.push(`${title} ${id.slice(0, 8)}`)
        await isTyped
        if (left-- > 0) return { state: 'failed', why: 'offline', message: '', code: '' } as const
        return { ok: true }
      })
    const [first = '', ...more] = text.split('⏎')
    line.change({ title: first })
    const saving = press()
    for (const [at, words] of more.entries()) {
      // No finger is quicker.
      await new Promise((done) => setTimeout(done, 90))
      for (const letter of words) line.change({ title: line.state().value.title + letter })
      if (at < more.length - 1) expect(line.press()).toBe(true)
    }
    change(line)
    typed()
    await saving
    const titles = () => sent.map((one) => one.slice(0, -9))
    return { line, press, sent, titles, title: () => line.state().value.title }
  }

  test('sends each entry under an id of its own, and leaves what is typed behind them', async () => {
    const { line, sent, titles, title } = await typing('ham⏎egg⏎⏎pie⏎te')
    expect([titles(), title(), new Set(sent.map((one) => one.slice(-8))).size]).toEqual([
      ['ham', 'egg', 'pie'],
      'te',
      3,
    ])
    expect(await readDraft('pressed again')).toMatchObject({ title: 'te' })
    await line.drop()
  })

  test('sends nothing more where that fails, and the next press each by itself', async () => {
    const { press, sent, titles, title } = await typing('ham⏎egg⏎pie', 1)
    expect([titles(), title()]).toEqual([['ham'], 'ham egg pie'])
    await press()
    expect([titles(), title()]).toEqual([['ham', 'ham', 'egg', 'pie'], ''])
    expect(sent[0]).toBe(sent[1])
  })

  test('sends what somebody has put right since as it stands', async () => {
    const { line, press, titles, title } = await typing('ham⏎egg', 1)
    line.change({ title: 'ham and egg' })
    await press()
    expect([titles(), title()]).toEqual([['ham', 'ham and egg'], ''])
  })

  test('sends words that fail with what was chosen beside them since', async () => {
    const { line, press, title } = await typing('ham⏎', 1, (line) => line.change({ day: '2026-03-01' }))
    expect([line.state().value, await press(), title()]).toEqual([
      { title: 'ham', day: '2026-03-01' },
      { ok: true },
      '',
    ])
  })

  test('is one entry where it is no line', async () => {
    const form = openDraft('one entry', EMPTY, undefined, false, undefined, false)
    await form.open()
    form.change({ title: 'Ali' })
    const save = (why: 'offline' | null) =>
      form.save(async () => {
        await new Promise((done) => setTimeout(done, 90))
        if (why) form.change({ title: 'Ali Khan' })
        return why ? ({ state: 'failed', why, message: '', code: '' } as const) : { ok: true }
      })
    await save('offline')
    expect([await save(null), form.state().value]).toEqual([{ ok: true }, EMPTY])
  })

  test('sends each with what was chosen beside it', async () => {
    const { line, titles, title } = await typing('ham⏎egg⏎pie', 0, (line) => line.change({ day: '2026-03-01' }))
    expect([titles(), title(), line.state().value.day]).toEqual([['ham', 'egg'], 'pie', '2026-03-01'])
    await line.drop()
  })

  test('sends nothing for a press on the field that the last one has left empty', async () => {
    const { line, titles } = await typing('ham⏎', 0, (line) => {
      line.change({ day: '2026-03-01' })
      line.press()
    })
    expect([titles(), line.state().value]).toEqual([['ham'], { title: '', day: '2026-03-01' }])
    await line.drop()
  })

  test('takes what is typed behind several that failed for the next one', async () => {
    const { line, press, titles, title } = await typing('ham⏎egg⏎', 1)
    line.change({ title: `${title()}pie` })
    await press()
    expect([titles(), title()]).toEqual([['ham', 'ham', 'egg', 'pie'], ''])
  })

  test('sends several that failed with what is chosen beside them then', async () => {
    const { line, title } = await typing('ham⏎egg⏎pie', 1)
    line.change({ day: '2026-03-01' })
    const sent: unknown[] = []
    await line.save(async (words) => ({ ok: sent.push(words) > 0 }))
    const day = '2026-03-01'
    expect(sent).toEqual(['ham', 'egg', 'pie'].map((title) => ({ title, day })))
    expect(title()).toBe('')
  })

  test.each([
    ['typed as they came back', 'ham⏎', ['hame', 'ham eg'], 'ham eg'],
    ['told by a slow field alone', 'ham⏎', ['e'], 'ham e'],
    ['told by a slow field behind others', 'ham⏎egg⏎pi', ['pie'], 'ham egg pie'],
    ['typed anew', 'ham⏎egg⏎pia', ['ham egg pi', 'ham egg pie'], 'ham egg pie'],
  ])('keeps words that are back apart from what is %s', async (_, text, told, title) => {
    const { line, press, titles } = await typing(text, 1)
    for (const title of told) line.change({ title })
    expect(line.state().value.title).toBe(title)
    await press()
    expect(titles()).toEqual(['ham', ...title.split(' ')])
  })

  test('takes the words that a slow field still tells for no part of the next ones', async () => {
    const { line, title } = await typing('ham⏎', 0, (line) => {
      for (const title of ['hame', 'hameg']) line.change({ title })
    })
    expect(title()).toBe('eg')
    await line.drop()
  })
})

test('words that are changed while they are stored elsewhere stay whole', async () => {
  const note = await opened('note')
  note.change({ title: 'Dry' })
  const sent = note.state().value
  note.change({ title: 'Dry and red' })
  await note.drop(sent)
  expect(note.state().value.title).toBe('Dry and red')
  await note.drop()
})

test.each([
  ['what a keyboard tells once more', 200, 'one'],
  ['a letter that comes with the press', 0, 'one!'],
])('%s is no next entry', async (_, after, title) => {
  const form = await opened('told again')
  form.change({ title: 'one' })
  await form.save(async () => {
    await new Promise((done) => setTimeout(done, after))
    form.change({ title })
    return { ok: true }
  })
  expect(form.state().value).toEqual(EMPTY)
  expect(await readDraft('told again')).toBeNull()
})

test('words typed into a form that was opened again during its save stay', async () => {
  const first = await opened('again')
  first.change({ title: 'one' })
  const [sent] = [first.state().value, first.idFor()]
  const second = await opened('again')
  second.change({ title: 'one and two' })
  await second.keep()
  await first.drop(sent)
  expect(await readDraft('again')).toMatchObject({ title: 'one and two' })
})

test('what is typed before the phone has looked lies over the draft, and an emptied form leaves none', async () => {
  await writeDraft('early', { title: 'old', day: '2026-05-01' })
  const form = openDraft('early', EMPTY)
  form.change({ title: 'new' })
  await form.open()
  expect(await readDraft('early')).toMatchObject({ title: 'new', day: '2026-05-01' })
  form.change(EMPTY)
  await form.keep()
  expect(await readDraft('early')).toBeNull()
})

test('a form that is opened again is empty if its last words have arrived, and keeps others as the next entry', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const lost = { state: 'failed', why: 'offline', message: '', code: '' } as const
  const sendLast = async (key: string, title: string, answer: typeof lost | { ok: false; why: string } = lost) => {
    const form = openDraft(key, EMPTY, 'todos')
    await form.open()
    form.change({ title })
    let row = ''
    await form.save(async (_, id) => {
      row = id
      await me.client.from('todos').insert({ id, user_id: me.id, title })
      return answer
    })
    await form.keep()
    return row
  }
  await sendLast('came', 'Milk', { ok: false, why: 'failed' })
  const again = openDraft('came', EMPTY, 'todos')
  const told = jest.fn()
  again.whenArrived(told)
  await again.open()
  await until(() => again.state().value.title === '')
  expect(await readDraft('came')).toBeNull()
  // Nobody who has only just opened it waits for that.
  expect(told.mock.calls).toEqual([[expect.objectContaining({ isAwaited: false })]])

  // Kept by an earlier version of the app, whose form had a field less.
  await sendLast('older', 'Milk')
  const newer = openDraft('older', { ...EMPTY, place: null }, 'todos')
  await newer.open()
  await until(() => newer.state().value.title === '')

  const row = await sendLast('next', 'Milk')
  const next = openDraft('next', EMPTY, 'todos')
  next.change({ title: 'Eggs' })
  await next.open()
  await until(() => next.idFor() !== row)
  expect(next.state().value.title).toBe('Eggs')
  await backend.auth.stopAutoRefresh()
})

test.each([
  ['once its list is read', false],
  ['once the app is open again', true],
])('where an answer gets lost, each line behind those words is an entry of its own %s', async (_, isEnded) => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const key = `behind ${me.id}`
  const form = openDraft(key, EMPTY, 'todos')
  await form.open()
  form.whenArrived(() => {})
  form.change({ title: 'Milk' })
  await form.save(async ({ title }, id) => {
    for (const title of ['Eggs', 'Tea']) {
      await new Promise((done) => setTimeout(done, 100))
      form.change({ title })
      if (title === 'Eggs') form.press()
    }
    await me.client.from('todos').insert({ id, user_id: me.id, title })
    await form.keep()
    expect(await readDraft(key)).toMatchObject({ title: 'Milk Eggs Tea' })
    return { state: 'failed', why: 'offline', message: '', code: '' } as const
  })
  expect(form.state().value.title).toBe('Milk Eggs Tea')
  await form.keep()
  const now = isEnded ? openDraft(key, EMPTY, 'todos') : form
  await (isEnded ? now.open() : hasRead('todos'))
  await until(() => now.state().value.title === 'Eggs Tea')
  await now.save((words, id) => addOnce('todos', { id, title: words.title }, { tells: ['title'] }))
  const { data } = await me.client.from('todos').select('title').order('title')
  expect(data?.map(({ title }) => title)).toEqual(['Eggs', 'Milk', 'Tea'])
  await backend.auth.stopAutoRefresh()
})

test('a look that ends late with nothing hides no row that the next one finds', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const form = openDraft('two looks', EMPTY, 'todos')
  await form.open()
  const arrived = new Promise((tell) => void form.whenArrived(tell))
  // It was open above itself for a moment.
  form.whenArrived(() => {})()
  form.change({ title: 'Milk' })
  await form.save(async () => ({ state: 'failed', why: 'offline', message: '', code: '' }) as const)

  const realFetch = globalThis.fetch
  let tellFirst = () => {}
  const held = new Promise<void>((done) => {
    tellFirst = done
  })
  await new Promise<void>((answered) => {
    globalThis.fetch = async (...request) => {
      globalThis.fetch = realFetch
      const answer = await realFetch(...request)
      answered()
      await held
      return answer
    }
    hasRead('todos')
  })
  const id = form.idFor()
  await me.client.from('todos').insert({ id, user_id: me.id, title: 'Milk' })
  hasRead('todos')
  tellFirst()
  expect(await arrived).toEqual({ id, words: { ...EMPTY, title: 'Milk' }, isAwaited: true })
  expect(form.state().value).toEqual(EMPTY)
  await backend.auth.stopAutoRefresh()
})

test('a correction that never arrived is there again, though its row stands with the first words', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const form = openDraft('corrected', EMPTY, 'todos')
  await form.open()
  const send = (title: string, why: 'offline' | 'refused', arrives = false) => {
    form.change({ title })
    return form.save(async (_, id) => {
      if (arrives) await me.client.from('todos').insert({ id, user_id: me.id, title })
      return { state: 'failed', why, message: '', code: '' } as const
    })
  }
  const openedAgain = async () => {
    await form.keep()
    const again = openDraft('corrected', EMPTY, 'todos')
    await again.open()
    await new Promise((done) => setTimeout(done, 300))
    return again
  }
  await send('Buy mlk', 'offline', true)
  const row = form.idFor()
  await send('Buy milk', 'offline')
  const again = await openedAgain()
  expect([again.state().value.title, again.idFor()]).toEqual(['Buy milk', row])
  again.change({ title: 'Eggs' })
  await again.save(async (_, id) => {
    expect(id).not.toBe(row)
    return { state: 'failed', why: 'refused', message: '', code: '' } as const
  })

  await send('Buy milk and far too much', 'refused')
  expect((await openedAgain()).state().value.title).toBe('Buy milk and far too much')
  await backend.auth.stopAutoRefresh()
})

describe('a form on a sheet over its list, whose first answer got lost', () => {
  type Form = {
    say: (title: string) => Promise<unknown>
    type: (title: string) => void
    close: () => Promise<unknown>
    reopen: () => unknown
    title: () => string
    elsewhere: (title: string) => PromiseLike<unknown>
  }
  test.each<[what: string, how: (form: Form) => Promise<unknown>, stored: string[]]>([
    ['corrects it while the sheet is open', ({ say }) => say('Porridge, warm'), ['Porridge, warm']],
    [
      'writes over nothing that another phone has said of it meanwhile',
      async ({ say, elsewhere }) => {
        await elsewhere('Porridge with salt')
        await say('Porridge, warm')
      },
      ['Porridge with salt', 'Porridge, warm'],
    ],
    ['is empty once the sheet is closed', ({ close }) => close(), ['Porridge']],
    [
      'is empty once it is opened again, where it was closed without a network',
      async ({ close, reopen, title }) => {
        const online = globalThis.fetch
        globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
        await close()
        globalThis.fetch = online
        reopen()
        await until(() => title() === '')
      },
      ['Porridge'],
    ],
    ['adds the next one from then on', ({ say, close }) => close().then(() => say('Tea')), ['Porridge', 'Tea']],
    [
      'keeps what was typed since as the next one',
      async ({ say, type, close }) => {
        type('Porridge and tea')
        await close()
        await say('Porridge and tea')
      },
      ['Porridge', 'Porridge and tea'],
    ],
  ])('%s', async (_, how, stored) => {
    const me = await newPerson()
    await backend.auth.signInWithPassword(me)
    const form = openDraft(`sheet ${me.id}`, EMPTY, 'todos')
    await form.open()
    const close = form.cover()
    const type = (title: string) => void form.change({ title })
    const say = (title: string) => {
      type(title)
      return form.save((words, id) => addOnce('todos', { id, title: words.title }, { tells: ['title'] }))
    }
    const realFetch = globalThis.fetch
    globalThis.fetch = async (...request) => {
      globalThis.fetch = realFetch
      await realFetch(...request)
      throw new TypeError('fetch failed')
    }
    await say('Porridge')
    // As the app does by itself once its line is back.
    await backend.from('todos').select('title')
    const elsewhere = (title: string) => me.client.from('todos').update({ title }).eq('user_id', me.id)
    await how({ say, type, close, elsewhere, reopen: form.cover, title: () => form.state().value.title })
    const { data } = await me.client.from('todos').select('title').order('title')
    expect([data?.map(({ title }) => title), form.state().value.title]).toEqual([stored, ''])
    await backend.auth.stopAutoRefresh()
  })
})

async function until(isSo: () => boolean) {
  for (let n = 0; n < 100 && !isSo(); n++) await new Promise((done) => setTimeout(done, 20))
  expect(isSo()).toBe(true)
}
