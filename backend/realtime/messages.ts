import { isUtf8 } from 'node:buffer'
import { isTooDeep } from '../http.ts'

/** What travels over the socket: a list in JSON, and broadcasts in a binary form whose content is only passed on. */
export type Message = {
  joinRef: string | null
  ref: string | null
  topic: string
  event: string
  payload: Record<string, unknown>
}

export type Broadcast = { topic: string; event: string; isJson: boolean; content: Buffer }

const PUSHED = 3
const PASSED_ON = 4

export function readText(text: string): Message | null {
  try {
    if (isTooDeep(Buffer.from(text))) return null
    const [joinRef, ref, topic, event, payload] = JSON.parse(text)
    if (typeof topic !== 'string' || typeof event !== 'string') return null
    return { joinRef, ref, topic, event, payload: payload ?? {} }
  } catch {
    return null
  }
}

export const writeText = ({ joinRef, ref, topic, event, payload }: Message) =>
  JSON.stringify([joinRef, ref, topic, event, payload])

/**
 * Six lengths and flags, then the texts in the same order, then the content. Null unless all of it can be read: whoever
 * receives it would stumble.
 */
export function readBroadcast(bytes: Buffer): (Broadcast & { joinRef: string; ref: string }) | null {
  if (bytes.length < 7 || bytes[0] !== PUSHED) return null
  let at = 7
  const [joinRef = '', ref = '', topic = '', event = ''] = [...bytes.subarray(1, 6)].map((length) => {
    at += length
    return bytes.toString('utf8', at - length, at)
  })
  const isJson = bytes[6] === 1
  const content = bytes.subarray(at)
  if (at > bytes.length || !isUtf8(bytes.subarray(7, at)) || (isJson && !isSound(content))) return null
  return { joinRef, ref, topic, event, isJson, content }
}

function isSound(json: Buffer) {
  try {
    if (!isUtf8(json) || isTooDeep(json)) return false
    JSON.parse(json.toString())
    return true
  } catch {
    return false
  }
}

export function writeBroadcast({ topic, event, isJson, content }: Broadcast) {
  const texts = [Buffer.from(topic), Buffer.from(event)]
  const head = [PASSED_ON, ...texts.map(({ length }) => length), 0, isJson ? 1 : 0]
  return Buffer.concat([Buffer.from(head), ...texts, content])
}
