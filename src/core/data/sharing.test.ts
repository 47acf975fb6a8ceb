import { changed } from './changed'
import { sharing } from './sharing'

test('what is asked while it is under way is loaded once, but anew after a write and once it has come', async () => {
  const answers: ((value: string) => void)[] = []
  const load = sharing((_of: string) => new Promise<string>((done) => answers.push(done)))
  const first = load('plans')
  await new Promise((done) => setTimeout(done, 20))
  const [second, other] = [load('plans'), load('habits')]
  expect(answers).toHaveLength(2)
  changed('plans')
  const third = load('plans')
  expect(answers).toHaveLength(3)
  for (const [at, answer] of ['old', 'habits', 'new'].entries()) answers[at]?.(answer)
  expect(await Promise.all([first, second, other, third])).toEqual(['old', 'old', 'habits', 'new'])
  void load('plans')
  expect(answers).toHaveLength(4)
})
