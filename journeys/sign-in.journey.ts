import { journey, visitorJourney } from './stage.ts'

visitorJourney('Somebody new signs in with a mailed code', async ({ open, see, press, write, mail }) => {
  await open('/')
  await see('Welcome to Wendlow')
  await write('Email', 'noor@example.com')
  await press('Email me a sign-in code')
  const { code } = await mail('noor@example.com')
  await write('Verification code', code)
  await press('Verify and sign in')
  await see(/Good (morning|afternoon|evening)/)
})

journey('Whoever has signed in stays signed in', async ({ open, see, page }) => {
  await open('/')
  await see('Noor')
  await page.reload()
  await see('Noor')
})
