import './tools/manners.ts'
import { samplePerson } from './sample/person.ts'
import { home } from './tools/backend.ts'

// Signs a sample person up at the running backend, with the records of so many days: npm run sample -- 365
const days = Number(process.argv[2] ?? 60)
const { email, password } = await samplePerson(`http://127.0.0.1:${home.backendPort}`, days)
console.log(`Amina has written for ${days} days. Sign in with a password: ${email}  ${password}`)
process.exit()
