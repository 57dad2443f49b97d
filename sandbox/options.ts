import * as path from "node:path"
import { parseArgs } from "node:util"

export interface SandboxOptions {
  /** 0 lets the system choose a free port. */
  readonly port: number
  /** The network address to listen on. Only this machine can reach the default. */
  readonly host: string
  /** Everything the sandbox remembers lies in this folder. */
  readonly data: string
  /** Forget what was remembered and begin anew. */
  readonly fresh: boolean
  /** The folder with the built browser app, or the address of a bundler that builds it on demand. */
  readonly app: string
}

const here = import.meta.dirname

export const isAddress = (app: string): boolean => app.startsWith("http://")

/** Reads the command line; throws an error with one readable sentence when it makes no sense. */
export const readOptions = (args: ReadonlyArray<string>): SandboxOptions => {
  const { values } = parseArgs({
    args: [...args],
    options: {
      port: { type: "string", default: "4310" },
      host: { type: "string", default: "127.0.0.1" },
      data: { type: "string", default: path.join(here, "../.cache/sandbox") },
      fresh: { type: "boolean", default: false },
      app: { type: "string", default: path.join(here, "../.cache/web/latest") }
    }
  })
  const port = /^\d{1,5}$/.test(values.port) ? Number(values.port) : Number.NaN
  if (!(port <= 65_535)) throw new Error(`--port wants a number from 0 to 65535, not "${values.port}".`)
  const app = isAddress(values.app) ? values.app : path.resolve(values.app)
  return { ...values, port, data: path.resolve(values.data), app }
}
