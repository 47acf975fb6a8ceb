const phone = globalThis as unknown as { machineFetch: typeof fetch; __DEV__: boolean }
phone.__DEV__ = false

performance.mark ??= () => undefined as never

let open = 0

/** How many requests the app waits for. */
export const openRequests = () => open

globalThis.fetch = async (input, init) => {
  open += 1
  try {
    const answer = await phone.machineFetch(input, init)
    const bytes = await answer.arrayBuffer()
    const { status, headers } = answer
    return new Response([101, 204, 205, 304].includes(status) ? null : bytes, { status, headers })
  } finally {
    open -= 1
  }
}

/** Nobody writes to the sample person meanwhile. */
class QuietSocket {
  readyState = 0
  send() {}
  close() {}
  addEventListener() {}
  removeEventListener() {}
}
Object.assign(globalThis, { WebSocket: QuietSocket })
