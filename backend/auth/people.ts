import type { Tx } from '../db.ts'
import { refusal } from './refusals.ts'

export type Person = {
  id: string
  email: string
  email_confirmed_at: string | null
  password_hash: string | null
  user: object
}

// The account as the client keeps it in its session.
const PERSON = `select u.id, u.email, u.email_confirmed_at, u.password_hash, jsonb_build_object(
    'id', u.id, 'aud', 'authenticated', 'role', 'authenticated', 'is_anonymous', false,
    'email', u.email, 'phone', '', 'email_confirmed_at', u.email_confirmed_at, 'confirmed_at', u.email_confirmed_at,
    'new_email', (select c.new_address from auth.codes c where c.user_id = u.id and c.kind = 'email_change'
      order by c.sent_at desc limit 1),
    'last_sign_in_at', u.last_sign_in_at, 'created_at', u.created_at, 'updated_at', u.updated_at,
    'app_metadata', jsonb_build_object('provider', u.providers[1], 'providers', u.providers),
    'user_metadata', coalesce(u.raw_user_meta_data, '{}'),
    'identities', (select jsonb_agg(jsonb_build_object(
        'identity_id', u.id, 'id', u.id, 'user_id', u.id, 'provider', p, 'created_at', u.created_at,
        'updated_at', u.updated_at, 'identity_data', jsonb_build_object('email', u.email, 'sub', u.id)))
      from unnest(u.providers) p),
    'factors', (select coalesce(jsonb_agg(jsonb_build_object(
        'id', f.id, 'factor_type', 'totp', 'status', f.status, 'friendly_name', f.friendly_name,
        'created_at', f.created_at, 'updated_at', f.updated_at) order by f.created_at), '[]')
      from auth.factors f where f.user_id = u.id)
  ) as user
  from auth.users u where`

export async function personById(tx: Tx, id: string) {
  const [person] = await tx.query<Person>(`${PERSON} u.id = $1`, [id])
  return person ?? null
}

export async function personByEmail(tx: Tx, email: string) {
  const [person] = await tx.query<Person>(`${PERSON} u.email = $1`, [email])
  return person ?? null
}

/** Also when somebody else is making the same account at this moment. */
export async function makePerson(tx: Tx, email: string, provider: 'email' | 'google', data: unknown): Promise<Person> {
  const meta = data !== null && typeof data === 'object' ? data : {}
  await tx.query(
    `insert into auth.users (email, raw_user_meta_data, providers) values ($1, $2, array[$3])
     on conflict (email) do nothing`,
    [email, JSON.stringify(meta), provider],
  )
  const person = await personByEmail(tx, email)
  if (!person) throw new Error('a new account was not found')
  return person
}

/** An address as accounts are kept under: the app takes any text with an @ and a dot behind it. */
export function readEmail(value: unknown) {
  const email = typeof value === 'string' ? value.trim().toLowerCase() : ''
  // The length first: the pattern would look at millions of dots for hours, and everybody would wait.
  if (email.length > 254 || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
    throw refusal(400, 'email_address_invalid', 'Unable to validate email address: invalid format')
  }
  return email
}
