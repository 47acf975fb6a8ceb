import { operate, type Person } from '../../../backend/testing'
import { uuidv4 } from '../ids'
import type { Database } from './schema.gen'

type Tables = Database['public']['Tables'] & Database['public']['Views']
type Column = { [T in keyof Tables]: `${T}.${keyof Tables[T]['Row'] & string}` }[keyof Tables]
type RowOf<C> = C extends `${infer T extends keyof Tables & string}.${string}`
  ? Tables[T]['Row']
  : Record<string, unknown>

/** Who takes part. `other` is there before: what `me` enters is theirs. */
export type People = { me: Person; other: Person; today: string }

/** What one press writes. */
export type Press<At, Row = Record<string, unknown>> = {
  /** Who presses. */
  uid: string
  /** Kept with the form: the same until it has answered "done". */
  id: string
  /** New at every press, as text and as a number (141 to 152). */
  words: string
  amount: number
  /** The words that this phone knows to have stood there, as `useChanges` tells them. */
  seen: Partial<Row>[]
  today: string
  /** What `before` has made. */
  at: At
}

/** How a press ended, in any way in which `useAction` takes it. */
type Outcome = null | boolean | string | { ok: boolean } | { state: string }

export type WriteTrial<Row, At> = {
  /** What must be there first, such as a circle of the other's that one is in. */
  before?: (people: People) => Promise<At>
  /** Ends one's right to write there: the other removes or blocks one. Without it, the row is deleted on another phone. */
  shut?: (people: People, at: At) => PromiseLike<unknown>
  make: (press: Press<At, Row>) => Promise<Outcome>
  /**
   * Other words that are sent after a lost answer correct the first ones; once this phone has read the table again, they are
   * another entry. "same": there is one row whatever one sends, such as one a day. "over": the same, and the press also
   * changes a row that is there. "another": nobody can correct a row there, and other words always are another entry.
   * "none": the first words stay, and no others are taken.
   */
  again?: 'same' | 'over' | 'another' | 'none'
  /** Changes what stands there; `row` as it was loaded before another phone wrote. */
  change?: (press: Press<At, Row> & { row: Row }) => Promise<Outcome>
  /**
   * What comes of that change where another phone has changed the same words: one is asked, unless both stay, or the last
   * counts, as with a name that is set anew as a whole.
   */
  meanwhile?: 'both' | 'last'
  /** Columns that another phone fills meanwhile, with what: they must outlast a change. */
  beside?: Partial<Row>
  /** Other tables that its store reads: their trials wait for this one, as what one may have seen decides on a next press. */
  reads?: (keyof Tables)[]
}

export type AnyTrial = { stored: string } & WriteTrial<never, unknown>

/**
 * One write of a feature, for its `writes.trial.ts`: `write-trials.test.ts` plays a bad day on each. `stored` is where its
 * words end, as "table.column".
 */
export const tried = <C extends Column | (string & {}), At = null>(
  stored: C,
  trial: WriteTrial<RowOf<C>, At>,
): AnyTrial => ({ stored, ...trial }) as unknown as AnyTrial

type Place = { before: (people: People) => Promise<string>; shut: (people: People, id: string) => PromiseLike<unknown> }

/** A circle of the other's. `at` is its id, as below. */
export const inCircle: Place = {
  before: async ({ me, other }) => {
    const { data } = await other.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<Code>()
    await me.client.rpc('join_circle', { code: data?.join_code })
    return data?.id ?? ''
  },
  shut: ({ me, other }, id) => other.client.from('circle_members').delete().match({ circle_id: id, user_id: me.id }),
}
type Code = { id: string; join_code: string }

/** A team goal of the other's. */
export const inTeamGoal: Place = {
  before: async ({ me, other }) => {
    const id = uuidv4()
    await other.client.from('team_visions').insert({ id, owner_id: other.id, title: 'Swim', is_public: true })
    await me.client.from('team_members').insert({ vision_id: id, user_id: me.id })
    return id
  },
  shut: ({ me, other }, id) => other.client.from('team_members').delete().match({ vision_id: id, user_id: me.id }),
}

/** A plan of the other's that one helps to lead. */
export const inPlan: Place = {
  before: async ({ me, other, today }) => {
    const id = uuidv4()
    const plan = { id, title: 'Read', type: 'custom', duration_days: 30, start_date: today }
    await other.client.rpc('create_plan', { _plan: plan, _tasks: [], _habits: [] })
    await operate("insert into plan_members (plan_id, user_id, role) values ($1, $2, 'co_lead')", [id, me.id])
    return id
  },
  shut: ({ me }, id) => operate('delete from plan_members where plan_id = $1 and user_id = $2', [id, me.id]),
}
