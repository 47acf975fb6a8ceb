import './tools/manners.ts'
import { homeBackend, notThere, operatorKey } from './tools/backend.ts'

// Runs an operator's line of SQL in the running backend: npm run sql -- "select id, username from accounts"
const [sql, ...more] = process.argv.slice(2)
if (!sql || more.length > 0) {
  throw new Error('The SQL goes between double quotes: npm run sql -- "select id, username from accounts"')
}
const asked = { method: 'POST', headers: { 'x-operator-key': operatorKey() }, body: JSON.stringify({ sql }) }
const answer = await fetch(`${homeBackend}/operator/sql`, asked).catch(() => null)
// Another program may answer there, or an app with other data.
const answered = await answer?.json().catch(() => null)
if (!answer || !answered || answer.status === 403) throw notThere()
if (!answer.ok) throw new Error(answered.message)
for (const row of answered) console.dir(row, { depth: null, maxArrayLength: null, maxStringLength: null })
const count = Number(answer.headers.get('x-count'))
console.log(count === 1 ? '1 row' : `${count} rows`)
