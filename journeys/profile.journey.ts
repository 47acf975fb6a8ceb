import { until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

const untilGone = ({ page }: Stage, text: string) =>
  until(
    () => page.getByText(text).count(),
    (left) => left === 0,
  )

journey('A profile shows what somebody shares, and two people become pen friends on it', async (stage) => {
  const { person, another, see, press } = stage
  const ines = await another('Inés')
  await ines.person.client.from('users').update({ is_private: false }).eq('id', ines.person.id)
  await ines.person.client.from('habits').insert({ name: 'Morning pages', is_public: true })
  await ines.person.client.from('thoughts').insert({ content: `${'A long walk. '.repeat(36)}And home again.` })
  const nameOf = async (who: typeof person) =>
    (await who.client.from('users').select('username').eq('id', who.id).single()).data?.username
  await stage.open(`/u/${await nameOf(ines.person)}`)
  await see('Morning pages')
  await press(/^A long walk/)
  await see(/And home again\.$/)
  await press('Back')
  await press('Add pen friend')
  await see('Asked. Inés will see your request.')

  // Also where nobody can tell whether the two are pen friends.
  const friendships = /rest\/v1\/friendships/
  await ines.context.route(friendships, (route) => route.abort())
  await ines.open(`/u/${await nameOf(person)}`)
  await ines.see('This account is private')
  await ines.see('Shared')
  await ines.context.unroute(friendships)
  await ines.page.reload()
  await ines.see('This account is private')
  await ines.press('Accept')
  await ines.see('Pen friends')
  await ines.see('No shared entries yet.')
  await stage.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('Write a letter')
  await untilGone(stage, 'Asked. Inés will see your request.')

  await ines.press('Block')
  await ines.page.getByRole('dialog').getByRole('button', { name: 'Block' }).click()
  await ines.see('Unblock')
  await stage.page.reload()
  await see('Add pen friend')
  await press('Add pen friend')
  await see('You cannot connect with this person.')

  await ines.press('Add pen friend')
  await ines.see('You cannot connect with this person.')
  await ines.press('Unblock')
  await ines.see('Pen friends')
  await untilGone(ines, 'You cannot connect with this person.')

  // What somebody shares goes when they are blocked, and is back afterwards.
  await stage.page.reload()
  await see('Morning pages')
  await press('Block')
  await stage.page.getByRole('dialog').getByRole('button', { name: 'Block' }).click()
  await untilGone(stage, 'Morning pages')
  await press('Unblock')
  await see('Morning pages')
})
