import type { HealthClient, HealthRecord, HealthSpan, HealthType } from '@/platform/health'

const PAGE_SIZE = 1000

/** All health records of some time, as far as that many pages hold them. */
export async function readAll(client: HealthClient, type: HealthType, span: HealthSpan, maxPages = 5) {
  const records: HealthRecord[] = []
  let token: string | undefined
  for (let page = 0; page < maxPages; page++) {
    const answer = await client.read(type, span, { size: PAGE_SIZE, token })
    records.push(...answer.records)
    token = answer.pageToken
    if (!token) break
  }
  return records
}
