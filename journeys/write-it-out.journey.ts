import { built } from './built.ts'
import { journey } from './stage.ts'

journey('The page for hard days stays shut until its words are approved, and leads to the writing', async (stage) => {
  if (built.hardDays) {
    await stage.open('/write-it-out')
    await stage.write('Your words', 'It was too much today.')
    await stage.press("I'm done")
    await stage.press('Seal it')
    await stage.see('Sealed. It stays with you, and never comes back on its own.')
    return
  }
  await stage.open('/write-it-out?mode=unsent')
  await stage.see('Nothing written yet')
})
