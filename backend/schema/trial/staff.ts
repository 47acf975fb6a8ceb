import { totpCode, totpStep } from '../../auth/totp.ts'
import { operate, type Person } from '../../testing.ts'

/** Makes somebody staff, who has accepted unless told. */
export const appoint = (who: Person, role: string, isAccepted = true) =>
  operate(
    `insert into staff (user_id, role, accepted_at, coc_version)
     values ($1, $2, case when $3::boolean then now() end, case when $3::boolean then '1' end)
     on conflict (user_id) do update set role = $2, accepted_at = excluded.accepted_at, coc_version = excluded.coc_version`,
    [who.id, role, isAccepted],
  )

/** As the owner of an authenticator does at signing in. */
export async function passSecondStep({ client }: Person) {
  const { data } = await client.auth.mfa.enroll({ factorType: 'totp' })
  const code = totpCode(data?.type === 'totp' ? data.totp.secret : '', totpStep(new Date()))
  const { error } = await client.auth.mfa.challengeAndVerify({ factorId: data?.id ?? '', code })
  if (error) throw error
}
