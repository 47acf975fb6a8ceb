import { setFeatures } from '../joins'
import { onMeasuredTicks, tellMeasured } from './measured'

test('of two screens that measure the same at once both hear of the tick, and of no numbers that somebody else tells of', async () => {
  let open = 1
  const measured = async () => {
    const ticked = open
    open = 0
    return ticked
  }
  setFeatures({ joins: () => [{ measured }], daySources: async () => [] })
  const heard: number[] = []
  const stop = onMeasuredTicks((ticked) => heard.push(ticked))
  const steps = { '2026-03-05': { steps: 9000 } }
  expect([await Promise.all([tellMeasured('ann', steps), tellMeasured('ann', steps)]), heard]).toEqual([[1, 0], [1]])
  open = 1
  expect([await tellMeasured('ann'), heard]).toEqual([1, [1]])
  stop()
})
