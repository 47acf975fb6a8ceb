import { journey } from './stage.ts'

journey('A day is written, kept through a reload, saved and found again', async ({ page, open, see, press, write }) => {
  await open('/diary')
  await see('Another question')
  await write('Your page', 'The swifts are back.\nThey were loud.')
  await press('Calm')
  await press('The day in numbers')
  await press('More sleep')
  // No wait: what was typed last is safe as well.
  await page.reload()
  await see('The swifts are back.')
  await press('Save')
  await see("Today's page is kept")
  await open('/diary')
  await see('They were loud.')
  await press('Delete page')
  await press(/^Delete$/)
  await open('/diary')
  await see('Another question')
})

journey('Without a connection the words stay, and say so', async ({ open, see, press, write, offline, online }) => {
  await open('/diary')
  await see('Another question')
  await offline()
  await write('Your page', 'Written in a tunnel')
  await press('Save')
  await see('Not saved. Your writing is safe on this phone. Try again.')
  await online()
  await press('Save')
  await open('/diary')
  await see('Written in a tunnel')
})
