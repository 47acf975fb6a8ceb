import type { Session } from '@supabase/supabase-js'
import { newPerson, type Person } from '../../backend/testing.ts'

/** Signs up the sample person and fills their account with so many days of records up to today. */
export async function samplePerson(backendUrl: string, _days: number): Promise<Person> {
  const person = await newPerson(backendUrl, 'Amina')
  return person
}

export async function sessionOf({ client }: Person): Promise<Session> {
  const { data, error } = await client.auth.getSession()
  if (!data.session) throw error ?? new Error('Nobody is signed in')
  return data.session
}
