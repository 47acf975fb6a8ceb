/*
 * Checks `readForm` against a form as the platform's own `FormData` encodes it, and against bodies
 * written by hand at the edges of the format. Those use the boundary `x`, and a refused form shows
 * as `undefined`.
 */
import { readForm } from './form.ts'

const TYPE = 'multipart/form-data; boundary=x'
/**
 * The `?.` turns the null of a refused form into `undefined`, which `toEqual` tells apart from the
 * empty list of a form without parts.
 */
const read = (text: string, type = TYPE) =>
  readForm(Buffer.from(text), type)?.map(({ name, fileName, type: kind, bytes }) => [name, fileName, kind, `${bytes}`])
/**
 * Ends with the blank line that closes a head, so what a case puts after it is the content.
 */
const disposition = (rest: string) => `--x\r\nContent-Disposition: form-data; ${rest}\r\n\r\n`

test('reads what a browser makes of a form', async () => {
  const form = new FormData()
  form.append('caption', 'Tea\r\n--x, “warm”')
  form.append('', new File(['\0\r\n'], 'a "cup".png', { type: 'image/png' }))
  // `Response` picks the boundary while encoding, so the type must come from its headers.
  const sent = new Response(form as unknown as BodyInit)
  const type = sent.headers.get('content-type') ?? ''
  expect(readForm(Buffer.from(await sent.arrayBuffer()), type)).toMatchObject([
    { name: 'caption', fileName: null, bytes: Buffer.from('Tea\r\n--x, “warm”') },
    { name: '', fileName: 'a "cup".png', type: 'image/png', bytes: Buffer.from('\0\r\n') },
  ])
})

test.each<[string, string, unknown]>([
  ['nothing in a part', `${disposition('name="a"')}\r\n--x--`, [['a', null, '', '']]],
  ['a name without quotes', `${disposition('name=a')}1\r\n--x--`, [['a', null, '', '1']]],
  [
    'a name in the second form',
    `${disposition("name=a; filename*=utf-8''%C3%BC.pdf")}1\r\n--x--`,
    [['a', 'ü.pdf', '', '1']],
  ],
  ['no parts', '--x--', []],
  ['a form that was cut off', `${disposition('name="a"')}1`, undefined],
  ['a part without a name', '--x\r\n\r\n1\r\n--x--', undefined],
  ['a head without an end', `--x\r\n${'a: b\r\n'.repeat(1e6)}`, undefined],
  ['more parts than any form has', `${`${disposition('name=a')}\r\n`.repeat(1e5)}--x--`, undefined],
  ['no form', 'hello', undefined],
])('%s', (_, text, parts) => {
  expect(read(text)).toEqual(parts)
})
