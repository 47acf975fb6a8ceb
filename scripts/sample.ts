import './tools/manners.ts'
import { operate } from '../backend/testing.ts'
import { newSample } from './sample/person.ts'
import { notThere, operatorKey, homeBackend as url } from './tools/backend.ts'

// Signs a sample person up at the running backend, with the records of so many days: npm run sample -- 365
const days = Number(process.argv[2] ?? 60)
if (!(days >= 1 && days <= 5000)) throw new Error('How many days? For example: npm run sample -- 365')
process.env.BACKEND_OPERATOR_KEY = operatorKey()
await operate('select 1', [], url).catch(() => {
  throw notThere()
})

console.log(`Writing ${days} days …`)
const { email, password } = await newSample(url, days)
console.log(`Amina has written for ${days} days. Sign in with a password: ${email}  ${password}`)
process.exit()
