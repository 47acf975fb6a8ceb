import { backend } from '@/core/data/backend'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import { channelCount, loadCircleCountsWithSource, markCircleRead, readCursor } from './unread-store'

let me: Person
let ann: Person
let crew: string
let readers: string
let plans: string
beforeAll(async () => {
  ;[me, ann] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  const make = async (circle_name: string) => {
    const { data } = await ann.client
      .rpc('create_circle_v2', { circle_name })
      .single<{ id: string; join_code: string }>()
    await me.client.rpc('join_circle', { code: data?.join_code })
    return data?.id ?? ''
  }
  ;[crew, readers] = [await make('Crew'), await make('Readers')]
  const [channel] = await operate<{ id: string }>(
    `insert into circle_channels (circle_id, name) values ($1, 'plans') returning id`,
    [crew],
  )
  plans = channel?.id ?? ''
})
afterAll(() => jest.restoreAllMocks())

const say = (
  circle: string,
  who: Person,
  content: string,
  channel: string | null = null,
  reply: string | null = null,
) =>
  operate<{ id: string }>(
    `insert into circle_messages (circle_id, user_id, content, channel_id, reply_to_message_id)
     values ($1, $2, $3, $4, $5) returning id`,
    [circle, who.id, content, channel, reply],
  )

test('an older server lets the phone count, and it comes to the same', async () => {
  const { data } = await backend.from('users').select('username').eq('id', me.id).single()
  const [mine] = await say(crew, me, 'Who walks?')
  await say(crew, ann, `You, @${data?.username}`)
  await say(crew, ann, 'Or not')
  await say(crew, ann, 'I do', plans, mine?.id)
  await say(readers, ann, 'Read before')
  await markCircleRead(me.id, readers, null)
  await say(readers, ann, 'Page nine')

  const counted = await loadCircleCountsWithSource(me.id, [crew, readers])
  expect(counted.fromServer).toBe(true)
  expect(counted.map?.get(crew)).toMatchObject({ unread: 3, mentions: 2 })
  expect(counted.map?.get(readers)).toMatchObject({ unread: 1, mentions: 0 })
  expect([
    channelCount(counted.map?.get(crew), plans, false),
    channelCount(counted.map?.get(crew), 'general', true),
  ]).toEqual([
    { unread: 1, mentions: 1 },
    { unread: 2, mentions: 1 },
  ])
  expect((await loadCircleCountsWithSource(me.id, [readers])).map?.has(crew)).toBe(false)

  jest.spyOn(console, 'info').mockImplementation()
  const send = globalThis.fetch
  const asked = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async (input, init) =>
      String(input).includes('circle_unread_summary')
        ? new Response('{"code":"PGRST202","message":"not found"}', { status: 404 })
        : send(input, init),
    )
  const onPhone = await loadCircleCountsWithSource(me.id, [crew, readers])
  expect(onPhone).toEqual({ map: counted.map, fromServer: false })
  asked.mockClear()
  await loadCircleCountsWithSource(me.id, [crew])
  expect(asked.mock.calls.filter(([input]) => String(input).includes('summary'))).toEqual([])
})

test('a channel is read apart from the others; one that was never opened from its beginning', async () => {
  const [{ made } = { made: '' }] = await operate<{ made: string }>(
    'select created_at as made from circle_channels where id = $1',
    [plans],
  )
  const at = (cursor: string | null) => new Date(cursor ?? 0).getTime()
  expect(at(await readCursor(me.id, crew, plans))).toBe(new Date(made).getTime())
  await markCircleRead(me.id, crew, plans)
  expect(at(await readCursor(me.id, crew, plans))).toBeGreaterThan(new Date(made).getTime())
  expect(at(await readCursor(me.id, crew))).toBeLessThan(new Date(made).getTime())
})
