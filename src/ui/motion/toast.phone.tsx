import { AccessibilityInfo } from 'react-native'
import { createRoot } from 'test-renderer'
import { ToastHost, toast } from './toast'

const phone = AccessibilityInfo as jest.Mocked<typeof AccessibilityInfo>
const after = (ms: number) => new Promise((done) => setTimeout(done, ms))

test('a note stays as long as the phone says, and what can be taken back while the screen is read aloud', async () => {
  phone.getRecommendedTimeoutMillis.mockImplementation(async (ms) => 4 * ms)
  phone.isScreenReaderEnabled.mockResolvedValue(true)
  const root = createRoot({ textComponentTypes: ['Text'] })
  root.render(<ToastHost />)
  const undo = () => {}
  // Nothing is shown before its place stands.
  for (; !toast.offers(undo); await after(20)) toast.show({ text: 'Bread removed.', undo, ms: 50 })
  await after(500)
  expect(toast.offers(undo)).toBe(true)

  phone.isScreenReaderEnabled.mockResolvedValue(false)
  await after(1500)
  expect(toast.offers(undo)).toBe(false)

  toast.show({ text: 'Bread removed.', undo, ms: 500 })
  await after(1000)
  expect(toast.offers(undo)).toBe(true)

  // What takes longer to read than it was given stays longer.
  toast.show({ text: 'Four rows can be pinned. Hold a pinned row to unpin it first.', undo, ms: 50 })
  await after(1000)
  expect(toast.offers(undo)).toBe(true)
})
