import { type Answer, ask, mapAnswer, type Response } from '@/core/data/answer'
import { isMissingSchema } from '@/core/data/missing-growth'

/** The server answers with so many rows at once. */
const PAGE = 1000

/** Every row of a read, however many there are: sums are made of them. Its order must tell any two rows apart. */
export async function askAll<Row>(
  read: (from: number, to: number) => Response<Row[]>,
  from = 0,
): Promise<Answer<Row[]>> {
  const page = await ask(read(from, from + PAGE - 1), isMissingSchema)
  if (page.state !== 'ready' || page.value.length < PAGE) return page
  return mapAnswer(await askAll(read, from + PAGE), (more) => [...page.value, ...more])
}
