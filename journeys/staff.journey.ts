import { totpCode, totpStep } from '../backend/auth/totp.ts'
import { operate } from '../backend/testing.ts'
import { journey } from './stage.ts'

journey('Staff pass the second step, make a reported page private and answer for it in the log', async (stage) => {
  const { page, person, another, open, see, press, write } = stage
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  const bob = await another('Bob')
  const today = new Date().toISOString().slice(0, 10)
  const row = { user_id: bob.person.id, date: today, content: '<p>Buy my pills</p>', is_published: true }
  const entry = (await bob.person.client.from('journal_entries').insert(row).select('id').single()).data?.id
  const eve = await another('Eve')
  const report = {
    reporter_id: eve.person.id,
    target_type: 'entry',
    target_id: entry,
    reason: 'spam',
    details: 'An ad',
  }
  await eve.person.client.from('reports').insert(report)

  await open('/admin')
  await see('Not authorized')
  await operate("insert into staff (user_id, role) values ($1, 'owner')", [person.id], url)
  await open('/notifications')
  await press('Read the code of conduct')
  await press('I accept')
  await press('Set up two-step sign in')
  const key = await page.getByText(/^[A-Z2-7]{16,}$/).innerText()
  await write('6 digit code', totpCode(key, totpStep(new Date())))
  await press('Turn on')
  await see('On, and this session has passed it')

  await open('/admin/queue')
  await press(/Buy my pills/)
  await see('From Eve')
  await press('Make private again')
  await press('No selling, no spam')
  await press('Done')
  await see('Done')
  await press('Back to the queue')
  await open('/admin/log')
  await see(/You · unpublish · Published entry · Bob/)
  await open(`/admin/${bob.person.id}`)
  await press('Warn')
  await press('Be kind')
  await press('Done')
  await see('Done. They have been told, with your reason.')

  await bob.open('/notifications')
  await bob.see(/A page you shared was made private again. The reason: No selling, no spam/)
})
