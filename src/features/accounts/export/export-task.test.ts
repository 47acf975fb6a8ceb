import { backend } from '@/core/data/backend'
import { newPerson, type Person } from '../../../../backend/testing'
import { exportMyData, exportState, watchExport } from './export-task'

let saved: string[]
let me: Person

beforeEach(async () => {
  saved = []
  const link = { download: '', click: () => void saved.push(link.download) }
  Object.assign(globalThis, { document: { createElement: () => link } })
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})

afterEach(() => {
  Reflect.deleteProperty(globalThis, 'document')
})

const until = async (met: () => boolean) => {
  while (!met()) await new Promise((resolve) => setTimeout(resolve, 10))
}

test('a copy is gathered while its owner is elsewhere, and saved once they are back', async () => {
  const done = exportMyData(me.id, me.email)
  // Returns at once, as this person's export is already running; a second run would save a second
  // file.
  await exportMyData(me.id, me.email)
  await until(() => exportState().status === 'Saving the file')
  expect(saved).toEqual([])
  const unwatch = watchExport(me.id)
  await done
  // Only after `done`: the waiting save looks at the watcher again once woken, and would go back
  // to waiting if it were gone.
  unwatch()
  expect(saved).toEqual([`wendlow-${new Date().toISOString().slice(0, 10)}.json`])
  expect(exportState()).toEqual({ userId: me.id, status: null, result: "Saved to your browser's downloads." })
})

test('nobody saves the copy of whoever had the phone before', async () => {
  const done = exportMyData(me.id, me.email)
  await until(() => exportState().status === 'Saving the file')
  // Any watcher wakes the save, but another id ends the run without a file or a result.
  const unwatch = watchExport('somebody else')
  await done
  unwatch()
  expect([saved, exportState().result]).toEqual([[], null])
})
