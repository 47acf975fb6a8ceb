import './tools/manners.ts'
import { home, operatorKey } from './tools/backend.ts'

// Runs an operator's line of SQL in the running backend: npm run sql -- "select id, username from accounts"
const [sql] = process.argv.slice(2)
if (!sql) throw new Error('Which SQL? For example: npm run sql -- "select id, username from accounts"')
const url = `http://127.0.0.1:${home.backendPort}`
const headers = { 'x-operator-key': operatorKey() }
const answer = await fetch(`${url}/operator/sql`, { method: 'POST', headers, body: JSON.stringify({ sql }) }).catch(
  () => {
    throw new Error(`The app doesn't run at ${url}. Start it first: npm start`)
  },
)
const answered = await answer.json()
if (!answer.ok) throw new Error(answered.message)
for (const row of answered) console.log(row)
const count = Number(answer.headers.get('x-count'))
console.log(count === 1 ? '1 row' : `${count} rows`)
