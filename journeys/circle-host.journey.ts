import { operate, runDue } from '../backend/testing.ts'
import { holdRequests } from './hold-answer.ts'
import { journey } from './stage.ts'

journey("The host asks who is in, and a member's answer in the chat stands on the circle's page", async (ada) => {
  const { client } = ada.person
  const url = (client as unknown as { supabaseUrl: string }).supabaseUrl
  const made = await client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string; join_code: string }>()
  const { id = '', join_code: code = '' } = made.data ?? {}
  await client.from('circle_habits').insert({ circle_id: id, name: 'Walk 30 minutes' })
  const ben = await ada.another('Ben')
  await ben.person.client.rpc('join_circle', { code })

  await ada.open(`/circle/${id}`)
  // What wasn't saved goes with the sheet: it would pass for what is set.
  const isOff = ada.page.getByRole('button', { name: 'Off', exact: true, pressed: true })
  await ada.press('Daily check in')
  await isOff.waitFor()
  await ada.press(/^On$/)
  await isOff.waitFor({ state: 'detached' })
  await ada.page.keyboard.press('Escape')
  await ada.page.getByText('The host also').waitFor({ state: 'detached' })
  await ada.press('Daily check in')
  await isOff.waitFor()
  await ada.press(/^On$/)
  await ada.press(/^Save$/)
  await ada.see('Saved.')
  await ada.page.keyboard.press('Escape')

  // What is being saved is what stands there.
  await ada.press('Bot templates')
  const later = ada.page.getByRole('button', { name: 'Later, Gym buddy' })
  await later.click()
  const save = await holdRequests(ada, /circle_bot_settings/)
  await ada.page.getByRole('button', { name: 'Turn on' }).nth(1).click()
  await later.and(ada.page.locator(':disabled, [aria-disabled=true]')).waitFor()
  save()
  await ada.see('Turned on.')
  await ada.page.keyboard.press('Escape')
  await ben.open(`/chat/${id}?kind=circle&title=Crew`)
  await ben.see('0 of 2 today')
  // Its hour has come, and was set long ago.
  await operate(
    `do $$ begin
       set local session_replication_role = replica;
       update circle_bot_settings s set updated_at = now() - interval '1 day', config = config || jsonb_build_object(
         'time', to_char(now() at time zone zone_of(m.user_id), 'HH24:MI'))
       from circle_members m where (m.circle_id, m.role) = (s.circle_id, 'owner') and s.circle_id = '${id}';
       delete from private.last_done where work = 'host posts';
     end $$`,
    [],
    url,
  )
  await runDue(url)
  await ben.see("Walk 30 minutes: who's in today?")
  await ben.press("I'm in")
  await ben.see("You're in today")
  await ben.see('1 of 2 today')
  await ada.open(`/circle/${id}`)
  await ada.see('1 of 2 have done it today')
})
