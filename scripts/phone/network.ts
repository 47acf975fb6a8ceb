// What the platform puts in place when the app starts, and how it asks.
const { Headers, Request, Response } = require('whatwg-fetch')
Object.assign(globalThis, { __DEV__: false, Headers, Request, Response })
performance.mark ??= () => undefined as never
jest.mock('../../node_modules/expo/build/winter/fetch/ExpoFetchModule', () => ({
  ExpoFetchModule: require('./native-fetch'),
}))
const phoneFetch: typeof fetch = require('expo/fetch').fetch

let open = 0

/** How many requests the app waits for. */
export const openRequests = () => open

globalThis.fetch = async (input, init) => {
  open += 1
  try {
    return await phoneFetch(input, init)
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
