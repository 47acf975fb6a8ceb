import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { openDraftLetter } from './composer/draft-letter'
import { openFutureLetter, postFutureLetter } from './future/future-draft'
import { type LetterDraft, listDrafts } from './letter-drafts'
import { loadDrafts, loadMailbox, postLetter, unsend } from './letters-store'

const BODY = 'Dear Ann, the lake is frozen and we walk across it to fetch the bread.'
const MORE = `${BODY} One more thing.`
const OTHER = 'Dear Ben, here everybody has a cold, and nobody goes out before noon.'

/** What becomes of a request. */
type Line = (method: string, send: () => Promise<Response>) => Promise<Response>
const lose = () => {
  throw new TypeError('Failed to fetch')
}
const good: Line = (_, send) => send()
const cut: Line = async () => lose()
const deaf: Line = async (_, send) => {
  await send()
  return lose()
}
let line = good
const send = globalThis.fetch
beforeAll(() => {
  const fetch = jest.spyOn(globalThis, 'fetch')
  fetch.mockImplementation((input, init) => line(init?.method ?? 'GET', () => send(input, init)))
})

let me: Person
let [ann, ben] = ['', '']
beforeEach(async () => {
  line = good
  const people = await Promise.all([newPerson(), newPerson(undefined, 'Ann'), newPerson(undefined, 'Ben')])
  me = people[0]
  ann = people[1].id
  ben = people[2].id
  await backend.auth.signInWithPassword(me)
  for (const id of [ann, ben]) {
    const pair = [me.id, id].sort()
    await operate(
      `insert into friendships (user_a, user_b, requested_by, status) values ($1, $2, $1, 'accepted')`,
      pair,
    )
  }
})

async function post(start: Partial<LetterDraft>, change: Partial<LetterDraft> = {}) {
  const letter = await openDraftLetter(me.id, start)
  letter.change(change)
  const answer = await letter.post((draft) => postLetter(draft))
  await letter.close()
  return answer.state
}
async function posted() {
  const box = await loadMailbox(me.id)
  const [letter] = box.state === 'ready' ? box.value.letters : []
  if (!letter) throw new Error('No letter is there')
  return letter
}
const drafts = async () => (await listDrafts(me.id)) ?? []
/** Everything on the server, with whom it goes to. */
async function sent() {
  const rows = await operate<{ recipient_id: string; body: string }>(
    'select recipient_id, body from letters where sender_id = $1 order by sent_at',
    [me.id],
  )
  return rows.map(({ recipient_id, body }) => [recipient_id === ann ? 'Ann' : 'Ben', body])
}

/** How a letter to Ann comes to be on its way and among the drafts. */
const LEFT = {
  'its answer got lost': async () => {
    line = deaf
    await post({ toId: ann, body: BODY })
  },
  'taking it back never arrived': async () => {
    await post({ toId: ann, body: BODY })
    const letter = await posted()
    line = (method, send) => (method === 'DELETE' ? lose() : send())
    await unsend(me.id, letter, BODY)
  },
}

describe.each(Object.entries(LEFT))('a letter that is on its way and among the drafts, since %s', (_, leave) => {
  test.each([
    [
      'another letter to somebody else goes beside it',
      'ben',
      OTHER,
      [
        ['Ann', BODY],
        ['Ben', OTHER],
      ],
    ],
    ['its words to somebody else move it', 'ben', BODY, [['Ben', BODY]]],
    ['its words with one more line move it too', 'ben', MORE, [['Ben', MORE]]],
    ['other words to the same person correct it', 'ann', OTHER, [['Ann', OTHER]]],
    ['posted once more it is one letter', 'ann', BODY, [['Ann', BODY]]],
  ])('%s', async (_what, who, body, stored) => {
    await leave()
    line = good
    const [draft, ...others] = await drafts()
    expect([draft?.body, others]).toEqual([BODY, []])
    // Its first answer gets lost as well, and then a word is corrected.
    const toId = who === 'ben' ? ben : ann
    line = async (method, send) => {
      const answer = await send()
      return method === 'POST' ? lose() : answer
    }
    expect(await post(draft ?? {}, { toId, body: `${body} Yuors` })).toBe('failed')
    line = good
    expect(await post((await drafts())[0] ?? {}, { body })).toBe('ready')
    expect([await sent(), await drafts()]).toEqual([stored, []])
  })

  test('once it has landed, its words are not sent again', async () => {
    await leave()
    line = good
    await operate(`update letters set deliver_at = now() - interval '1 minute' where sender_id = $1`, [me.id])
    const [draft] = await drafts()
    expect(await post(draft ?? {})).toBe('ready')
    expect([await sent(), await drafts()]).toEqual([[['Ann', BODY]], []])
  })

  test('taken back, it is kept also where its draft is another letter by now', async () => {
    await leave()
    line = good
    const letter = await openDraftLetter(me.id, (await drafts())[0])
    letter.change({ toId: ben, body: OTHER })
    await letter.close()
    await unsend(me.id, await posted(), BODY)
    expect((await drafts()).map(({ body }) => body).sort()).toEqual([BODY, OTHER])
    for (const draft of await drafts()) await post(draft)
    expect((await sent()).sort()).toEqual([
      ['Ann', BODY],
      ['Ben', OTHER],
    ])
  })
})

describe('a draft whose letter has arrived as it stands', () => {
  const lost = () => LEFT['its answer got lost']()
  const listed = async () => ((await loadDrafts(me.id)) ?? []).map(({ body }) => body)

  test('is over: the same card to somebody else is a letter of its own', async () => {
    await lost()
    line = good
    expect(await listed()).toEqual([])
    await post({ toId: ben, body: BODY })
    expect(await sent()).toEqual([
      ['Ann', BODY],
      ['Ben', BODY],
    ])
  })

  test('is over also where it followed another one in the same draft', async () => {
    await lost()
    line = (method, send) => (method === 'POST' ? deaf(method, send) : send())
    await post((await drafts())[0] ?? {}, { toId: ben, body: OTHER })
    line = good
    expect([await listed(), (await sent()).length]).toEqual([[], 2])
  })

  test('goes from the list once a slow server has said so, and nobody waits for that', async () => {
    await lost()
    line = async (_, send) => {
      await new Promise((done) => setTimeout(done, 1500))
      return send()
    }
    const began = Date.now()
    expect(await listed()).toEqual([BODY])
    expect(Date.now() - began).toBeLessThan(1400)
    await new Promise((done) => setTimeout(done, 1000))
    expect(await drafts()).toEqual([])
  })

  test('stays where it was written on since, or is being taken back', async () => {
    await lost()
    line = cut
    await post((await drafts())[0] ?? {}, { body: MORE })
    line = good
    expect(await listed()).toEqual([MORE])
    await post((await drafts())[0] ?? {})
    const letter = await posted()
    line = (method, send) => (method === 'DELETE' ? lose() : send())
    await unsend(me.id, letter, MORE)
    line = good
    expect(await listed()).toEqual([MORE])
  })
})

test.each([
  ['what is written on stays', false],
  ['what is posted anew does not come back', true],
])('while a letter is being taken back, %s', async (_what, isPosted) => {
  await post({ toId: ann, body: BODY })
  let answer = () => {}
  const answered = new Promise<void>((done) => {
    answer = done
  })
  const gone = new Promise<void>((done) => {
    line = async (method, send) => {
      const found = await send()
      if (method !== 'DELETE') return found
      done()
      await answered
      return found
    }
  })
  const going = unsend(me.id, await posted(), BODY)
  await gone
  const letter = await openDraftLetter(me.id, (await drafts())[0])
  letter.change({ body: MORE })
  if (isPosted) await letter.post((draft) => postLetter(draft))
  await letter.close()
  answer()
  expect(await going).toMatchObject({ state: 'ready' })
  expect([await sent(), (await drafts()).map(({ body }) => body)]).toEqual(
    isPosted ? [[['Ann', MORE]], []] : [[], [MORE]],
  )
})

test.each(Object.entries(LEFT))(
  'posted anew before its taking back reaches the server, it stays, since %s',
  async (_, leave) => {
    await leave()
    let send = () => {}
    const gone = new Promise<void>((done) => {
      line = async (method, answer) => {
        if (method !== 'DELETE') return answer()
        line = good
        done()
        await new Promise<void>((late) => {
          send = late
        })
        return answer()
      }
    })
    const going = unsend(me.id, await posted(), BODY)
    await gone
    for (const draft of await drafts()) await post(draft)
    send()
    await going
    expect([await sent(), await drafts()]).toEqual([[['Ann', BODY]], []])
  },
)

test('what another phone has added stays, where this one took the letter back and never heard of it', async () => {
  await post({ toId: ann, body: BODY })
  const letter = await posted()
  line = (method, send) => (method === 'DELETE' ? deaf(method, send) : send())
  await unsend(me.id, letter, BODY)
  line = good
  // The other one's answer had got lost, too: it still had the draft.
  await postLetter({ ...letter, toId: ann, viaLink: false, subject: '', body: MORE })
  for (const draft of await drafts()) await post(draft)
  expect([await sent(), await drafts()]).toEqual([
    [
      ['Ann', MORE],
      ['Ann', BODY],
    ],
    [],
  ])
})

describe('a letter to oneself', () => {
  const today = isoDay(new Date())
  const day = shiftDay(today, 200)
  const write = async (...tries: [string, Line][]) => {
    const letter = await openFutureLetter(me.id, today)
    const first = letter.letter().body
    for (const [body, how] of tries) {
      letter.change({ body, deliverOn: day })
      line = how
      await postFutureLetter(letter, day)
    }
    await letter.close()
    line = good
    return first
  }
  const sealed = async () => {
    const rows = await operate<{ body: string }>('select body from letters where sender_id = $1 order by sent_at', [
      me.id,
    ])
    return rows.map(({ body }) => body)
  }

  test('keeps a correction that never arrived', async () => {
    await write([BODY, deaf], [MORE, cut])
    expect([await write([MORE, good]), await sealed()]).toEqual([MORE, [MORE]])
    expect(await write()).toBe('')
  })

  test.each([
    ['written on after its answer got lost is one letter', MORE, [MORE]],
    ['stays where the next one was written over its draft', OTHER, [BODY, OTHER]],
  ])('%s', async (_what, next, all) => {
    await write([BODY, deaf])
    line = cut
    // Again without an answer, and then with one.
    expect(await write([next, deaf], [next, good])).toBe(BODY)
    expect(await sealed()).toEqual(all)
  })
})
