import { type Answer, ask, mapAnswer, type Response } from './answer'
import { isMissingSchema } from './missing-growth'

/** The server answers with so many rows at once. */
const PAGE = 1000

/** Every row of a read, however many there are: sums are made of them. Its order must tell any two rows apart. */
export async function askAll<Row>(
  read: (from: number, to: number) => Response<Row[]>,
  isMissing = isMissingSchema,
  from = 0,
): Promise<Answer<Row[]>> {
  const page = await ask(read(from, from + PAGE - 1), isMissing)
  if (page.state !== 'ready' || page.value.length < PAGE) return page
  return mapAnswer(await askAll(read, isMissing, from + PAGE), (more) => [...page.value, ...more])
}
