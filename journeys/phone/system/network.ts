import { SharedObject } from "./sharedObject.ts"

/** An event of the system for the whole app. */
export type Emit = (event: string, ...parts: ReadonlyArray<unknown>) => void

const CUT = "Software caused connection abort"

/** A file that the system reads while it sends it. */
interface FormPart {
  readonly fieldName: string
  readonly name: string
  readonly type: string
  readonly uri: string
}

interface RequestInitOfApp {
  readonly method: string
  readonly headers: Array<[string, string]>
  readonly redirect: RequestRedirect
}

/** The phone's way to other machines: what the app's own `fetch` and `WebSocket` stand on. */
export class Network {
  #isOnline = true
  #app = {}
  #cutting = new AbortController()
  readonly #emit: Emit
  readonly #sockets = new Map<number, { readonly socket: WebSocket; readonly cut: () => void }>()
  /** Every address that was asked for, in the very form in which the app gave it. */
  readonly asked: Array<string> = []
  readonly module = Object.assign(new SharedObject(), { getNetworkStateAsync: async () => this.#state() })

  constructor(emit: Emit) {
    this.#emit = emit
  }

  #state() {
    const type = this.#isOnline ? "WIFI" : "NONE"
    return { type, isConnected: this.#isOnline, isInternetReachable: this.#isOnline }
  }

  readonly setOnline = (isOnline: boolean) => {
    this.#isOnline = isOnline
    if (!isOnline) this.#cut()
    this.module.emit("onNetworkStateChanged", this.#state())
  }

  /** Ends all requests and sockets, and tells the app so. */
  readonly #cut = () => {
    this.#cutting.abort(new Error(CUT))
    this.#cutting = new AbortController()
    for (const { cut } of this.#sockets.values()) cut()
  }

  /** Ends all requests and sockets together with the app, which is told nothing. */
  readonly endApp = () => {
    this.#app = {}
    this.module.removeAllListeners("onNetworkStateChanged")
    this.#cut()
  }

  /** Settles only while the app that asked is still running. */
  #whileAppLives<A>(work: Promise<A>): Promise<A> {
    const app = this.#app
    const tell =
      <Result>(settle: (result: Result) => void) =>
      (result: Result) => {
        if (app === this.#app) settle(result)
      }
    return new Promise((resolve, reject) => work.then(tell(resolve), tell(reject)))
  }

  readonly fetch = (address: string | URL | Request, init?: RequestInit) =>
    this.#whileAppLives(this.#fetch(address, init))

  readonly #fetch = async (address: string | URL | Request, init: RequestInit = {}): Promise<Response> => {
    this.asked.push(address instanceof Request ? address.url : String(address))
    if (!this.#isOnline) throw new TypeError("Unable to resolve host: No address associated with hostname")
    const { signal } = this.#cutting
    return fetch(address, { ...init, signal: init.signal ? AbortSignal.any([init.signal, signal]) : signal })
  }

  /** The app brings its own `fetch`, which leaves this to the system. */
  readonly fetchModule = () => {
    const ask = this.fetch
    const whileAppLives = <A>(work: Promise<A>) => this.#whileAppLives(work)
    class NativeResponse extends SharedObject {
      answer: Response | undefined
      get _rawHeaders() {
        return [...(this.answer?.headers ?? [])]
      }
      get status() {
        return this.answer?.status ?? -1
      }
      get statusText() {
        return this.answer?.statusText ?? ""
      }
      get url() {
        return this.answer?.url ?? ""
      }
      get redirected() {
        return this.answer?.redirected ?? false
      }
      async text() {
        return whileAppLives(this.answer!.text())
      }
      async arrayBuffer() {
        return whileAppLives(this.answer!.arrayBuffer())
      }
      async startStreaming() {
        void this.#stream()
        return null
      }
      async #stream() {
        const pieces = this.answer!.body?.getReader()
        try {
          for (;;) {
            const { value } = (await (pieces && whileAppLives(pieces.read()))) ?? {}
            if (value === undefined) break
            this.emit("didReceiveResponseData", value)
          }
          this.emit("didComplete")
        } catch (error) {
          this.emit("didFailWithError", String(error))
        }
      }
      async cancelStreaming() {}
    }
    class NativeRequest extends SharedObject {
      readonly #cancelling = new AbortController()
      readonly #response: NativeResponse
      constructor(response: NativeResponse) {
        super()
        this.#response = response
      }
      async start(url: string, { headers, method, redirect }: RequestInitOfApp, body: Uint8Array | null) {
        const { signal } = this.#cancelling
        const sent = body === null ? {} : { body: new Uint8Array(body) }
        this.#response.answer = await ask(url, { headers, method, redirect, signal, ...sent })
      }
      async cancel() {
        this.#cancelling.abort()
      }
    }
    return { NativeRequest, NativeResponse }
  }

  /** The app's `XMLHttpRequest` leaves this to the system, which knows each request by a number. It sends forms only. */
  readonly requestModule = (read: (address: string) => Promise<Buffer | null>) => {
    const running = new Map<number, AbortController>()
    const sendRequest = async (
      method: string,
      url: string,
      id: number,
      headers: Array<[string, string]>,
      { formData }: { readonly formData: ReadonlyArray<FormPart> }
    ) => {
      const cancelling = new AbortController()
      running.set(id, cancelling)
      let failure = ""
      try {
        const body = new FormData()
        for (const { fieldName, name, type, uri } of formData) {
          if (!type) throw new Error("Binary FormData part needs a content-type header.")
          body.append(fieldName, new Blob([new Uint8Array((await read(uri))!)], { type }), name)
        }
        const answer = await this.fetch(url, { method, headers, body, signal: cancelling.signal })
        this.#emit("didReceiveNetworkResponse", [id, answer.status, Object.fromEntries(answer.headers), url])
        this.#emit("didReceiveNetworkData", [id, await answer.text()])
      } catch (error) {
        failure = String(error)
      }
      this.#emit("didCompleteNetworkResponse", [id, failure, false])
    }
    return { sendRequest, abortRequest: (id: number) => running.get(id)?.abort() }
  }

  /** The system numbers the sockets, and tells of each by its number. */
  readonly socketModule = {
    connect: (
      url: string,
      protocols: ReadonlyArray<string> | null,
      { headers }: { readonly headers: Record<string, string> },
      id: number
    ) => {
      if (!this.#isOnline) {
        setTimeout(() => this.#emit("websocketFailed", { id, message: "Unable to resolve host" }))
        return
      }
      // The types are those of browsers, whose sockets send no headers.
      const options = { protocols: [...(protocols ?? [])], headers } as unknown as Array<string>
      const socket = new WebSocket(url, options)
      socket.binaryType = "arraybuffer"
      const end = (event: string, parts: object) => {
        if (!this.#sockets.delete(id)) return
        this.#emit(event, { id, ...parts })
      }
      const cut = () => {
        end("websocketFailed", { message: CUT })
        socket.close()
      }
      this.#sockets.set(id, { socket, cut })
      socket.addEventListener("open", () => this.#emit("websocketOpen", { id, protocol: socket.protocol }))
      socket.addEventListener("message", ({ data }: MessageEvent<string | ArrayBuffer>) => {
        if (!this.#sockets.has(id)) return
        const message =
          typeof data === "string"
            ? { type: "text", data }
            : { type: "binary", data: Buffer.from(data).toString("base64") }
        this.#emit("websocketMessage", { id, ...message })
      })
      socket.addEventListener("error", () => end("websocketFailed", { message: "The socket failed." }))
      socket.addEventListener("close", ({ code, reason }) => end("websocketClosed", { code, reason }))
    },
    send: (text: string, id: number) => this.#sockets.get(id)?.socket.send(text),
    sendBinary: (base64: string, id: number) =>
      this.#sockets.get(id)?.socket.send(Buffer.from(base64, "base64")),
    close: (code: number, reason: string, id: number) => this.#sockets.get(id)?.socket.close(code, reason)
  }
}
