const phone = globalThis as unknown as { machineFetch: typeof fetch }

type Asked = { method: string; headers: [string, string][] }

/** The native half of a phone's `fetch`. */
export class NativeResponse {
  #answer?: Awaited<ReturnType<typeof fetch>>
  bodyUsed = false
  redirected = false

  async ask(url: string, { method, headers }: Asked, body: Uint8Array<ArrayBuffer> | null) {
    this.#answer = await phone.machineFetch(url, { method, headers, body })
  }
  get url() {
    return this.#answer?.url ?? ''
  }
  get status() {
    return this.#answer?.status ?? -1
  }
  get statusText() {
    return this.#answer?.statusText ?? ''
  }
  get _rawHeaders() {
    return [...(this.#answer?.headers ?? [])]
  }
  text() {
    return this.#answer?.text()
  }
  arrayBuffer() {
    return this.#answer?.arrayBuffer()
  }
  addListener() {}
  removeListener() {}
  removeAllListeners() {}
}

export class NativeRequest {
  constructor(readonly response: NativeResponse) {}
  start(url: string, asked: Asked, body: Uint8Array<ArrayBuffer> | null) {
    return this.response.ask(url, asked, body)
  }
  cancel() {}
}
