import { newPerson, operate, type Person } from '../../../backend/testing'
import type { Answer } from './answer'

// Android closes apps in the background all day: what a form has sent without an answer must be known after that, too.

/** "lost": what is sent arrives, and its answer doesn't. "unsent": only reads get through. */
type Line = 'good' | 'lost' | 'unsent' | 'cut'
let line: Line = 'good'
/** How long the next looks for a row take. */
let slowLooks: number[] = []

const realFetch = globalThis.fetch
beforeAll(() => {
  globalThis.fetch = async (input, init) => {
    const isData = String(input).includes('/rest/v1/')
    const isPost = init?.method === 'POST'
    if (isData && (line === 'cut' || (line === 'unsent' && isPost))) throw new TypeError('fetch failed')
    const answer = await realFetch(input, init)
    if (isData && line === 'lost' && isPost && answer.ok) throw new TypeError('fetch failed')
    const late = String(input).includes('limit=1') && slowLooks.shift()
    if (late) await sleep(late)
    return answer
  }
})
afterAll(() => {
  globalThis.fetch = realFetch
})
const sleep = (ms: number) => new Promise((done) => setTimeout(done, ms))

type Words = { text: string; anon: boolean }
const EMPTY: Words = { text: '', anon: false }

const load = () => ({
  ...(require('./answer') as typeof import('./answer')),
  ...(require('./backend') as typeof import('./backend')),
  ...(require('./changed') as typeof import('./changed')),
  ...(require('./form-draft') as typeof import('./form-draft')),
  ...(require('./unanswered') as typeof import('./unanswered')),
  ...(require('./writes') as typeof import('./writes')),
  ...(require('@/platform/store') as typeof import('@/platform/store')),
})
type App = ReturnType<typeof load>

/** The app from its start until it is ended. */
const run = (me: Person, use: (app: App) => Promise<void>) =>
  jest.isolateModulesAsync(async () => {
    const app = load()
    await app.backend.auth.signInWithPassword(me)
    await use(app)
    line = 'good'
    await app.backend.auth.stopAutoRefresh()
  })

const writes: Record<'todo' | 'call' | 'thought', (app: App, id: string, words: Words) => Promise<Answer<unknown>>> = {
  todo: ({ addOnce }, id, { text }) => addOnce('todos', { id, title: text }, { tells: ['title'] }),
  /** As a procedure does it: the newest words under an id go over what is there. */
  call: ({ callOnce, ask, backend }, id, { text }) =>
    callOnce('todos', id, { text }, (_id) => ask(backend.from('todos').upsert({ id: _id, title: text }))),
  thought: ({ addOnce, deleteOne }, id, { text, anon }) =>
    addOnce(
      'thoughts',
      { id, content: text, is_anonymous: anon },
      {
        tells: ['content', 'is_anonymous'],
        apart: ['is_anonymous'],
        withdraw: (first) => deleteOne('thoughts', first),
      },
    ),
}

/** What is typed, and how its press ends; without a line nothing is pressed. "read": the list has been seen. */
type Step = 'read' | [line: Line | null, words?: Partial<Words>]
const shout = { text: 'He shouted at me' }

test.each<[name: string, how: keyof typeof writes, before: Step[], after: Step[], stands: string[]]>([
  [
    'a correction takes the place of the first words',
    'todo',
    [
      ['lost', { text: 'Buy mlk' }],
      ['cut', { text: 'Buy milk' }],
    ],
    [['cut'], ['good']],
    ['Buy milk'],
  ],
  [
    'the next thing stands beside the last',
    'todo',
    [['lost', { text: 'Buy milk' }], 'read', ['cut', { text: 'Call Ann' }]],
    [['cut'], ['good', { text: 'Call Ann today' }]],
    ['Buy milk', 'Call Ann today'],
  ],
  [
    'so does what a procedure writes',
    'call',
    [['lost', { text: 'Dinner' }], 'read', ['cut', { text: 'Taxi' }]],
    [['good']],
    ['Dinner', 'Taxi'],
  ],
  [
    'also after one more press that failed',
    'call',
    [['lost', { text: 'Dinner' }]],
    [['cut'], ['good', { text: 'Taxi' }]],
    ['Dinner', 'Taxi'],
  ],
  [
    'a thought that is to stand without a name does',
    'thought',
    [
      ['lost', shout],
      ['unsent', { anon: true }],
    ],
    [['unsent'], ['good']],
    ['He shouted at me, by nobody'],
  ],
  [
    'and no version of it keeps the name',
    'thought',
    [
      ['lost', shout],
      [null, { text: 'He shouted at me again' }],
    ],
    [['lost'], ['good', { anon: true }]],
    ['He shouted at me again, by nobody'],
  ],
  [
    'another thought does',
    'thought',
    [['lost', shout], 'read'],
    [['cut'], ['good', { text: 'A walk by the sea', anon: true }]],
    ['A walk by the sea, by nobody', 'He shouted at me'],
  ],
  [
    'also where the first one was on its way out',
    'thought',
    [['lost', shout], 'read', ['cut', { anon: true }]],
    [['good', { text: 'A walk by the sea' }]],
    ['A walk by the sea, by nobody', 'He shouted at me, by nobody'],
  ],
])('%s', async (_name, how, before, after, stands) => {
  const me = await newPerson()
  const table = how === 'thought' ? 'thoughts' : 'todos'
  for (const steps of [before, after])
    await run(me, async (app) => {
      line = 'cut'
      const form = app.openDraft(`draft:${me.id}`, EMPTY, table, how === 'thought')
      await form.open()
      await sleep(20)
      for (const step of steps) {
        if (step === 'read') app.hasRead(table)
        else {
          const [next, words] = step
          if (words) form.change(words)
          line = next ?? line
          if (next) await form.save((sent, id) => writes[how](app, id, sent))
        }
      }
      await form.keep()
    })
  const rows = await operate<{ said: string }>(
    how === 'thought'
      ? "select content || case when is_anonymous then ', by nobody' else '' end as said from thoughts where user_id = $1"
      : 'select title as said from todos where user_id = $1',
    [me.id],
  )
  expect(rows.map(({ said }) => said).sort()).toEqual(stands)
})

test('a correction is known also where another form was sent at the same time', async () => {
  const me = await newPerson()
  const open = async (app: App) => {
    const forms = ['tea', 'bread'].map((name) => app.openDraft(`draft:${name}:${me.id}`, EMPTY, 'todos'))
    for (const form of forms) await form.open()
    return forms as [(typeof forms)[0], (typeof forms)[0]]
  }
  await run(me, async (app) => {
    const forms = await open(app)
    forms[0].change({ text: 'Buy tea' })
    forms[1].change({ text: 'Buy bred' })
    line = 'lost'
    await Promise.all(forms.map((form) => form.save((sent, id) => writes.todo(app, id, sent))))
    line = 'cut'
    await sleep(5)
    forms[1].change({ text: 'Buy bread' })
    await forms[1].save((sent, id) => writes.todo(app, id, sent))
    await forms[1].keep()
  })
  await run(me, async (app) => {
    line = 'cut'
    const forms = await open(app)
    await sleep(20)
    line = 'good'
    for (const form of forms) await form.save((sent, id) => writes.todo(app, id, sent))
  })
  const rows = await operate<{ title: string }>('select title from todos where user_id = $1 order by title', [me.id])
  expect(rows.map(({ title }) => title)).toEqual(['Buy bread', 'Buy tea'])
})

test('words that were saved do not come back from a form that was closed while it looked for them', async () => {
  const me = await newPerson()
  const open = async (app: App) => {
    const form = app.openDraft(`draft:${me.id}`, EMPTY, 'todos')
    await form.open()
    return form
  }
  await run(me, async (app) => {
    const form = await open(app)
    form.change({ text: 'Buy milk' })
    line = 'lost'
    await form.save((sent, id) => writes.todo(app, id, sent))
    form.change({ text: 'Buy milk and bread' })
    await form.keep()
  })
  await run(me, async (app) => {
    slowLooks = [600, 200]
    await open(app)
    await sleep(50)
    const again = await open(app)
    await sleep(300)
    expect(await again.save((sent, id) => writes.todo(app, id, sent))).toMatchObject({ state: 'ready' })
    await sleep(600)
    expect((await open(app)).state().value).toEqual(EMPTY)
  })
})

test('an id lies on the phone before anything goes out under it: the app may end the next moment', async () => {
  const me = await newPerson()
  await run(me, async (app) => {
    const form = app.openDraft(`draft:${me.id}`, EMPTY, 'thoughts', true)
    await form.open()
    const save = (how: Line, words: Partial<Words>) => {
      form.change(words)
      line = how
      return form.save((sent, id) => writes.thought(app, id, sent))
    }
    await save('lost', shout)
    const send = globalThis.fetch
    const known: (boolean | undefined)[] = []
    globalThis.fetch = async (input, init) => {
      const kept = init?.method === 'POST' && (await app.store.get(`draft:${me.id}`))
      if (kept) known.push(kept.includes(JSON.parse(String(init.body)).id))
      return send(input, init)
    }
    await save('good', { anon: true })
    globalThis.fetch = send
    expect(known).toEqual([true, true])
  })
})
