import * as path from "node:path"
import { parseArgs } from "node:util"
import { COMPUTER_KINDS, type Practice } from "./computers/computerIdentity.ts"

const MOST_CASES = 10_000
const MOST_CONVERSATIONS = 100_000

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
  /** The third is a very old one, the fourth can do as much as the first. */
  readonly computers: number
  /** At least so many on the first computer, from the day on which the folder is made. */
  readonly practice: Practice
}

const wholeNumber = (name: string, text: string, most: number, least = 0): number => {
  const number = /^\d{1,7}$/.test(text) ? Number(text) : Number.NaN
  if (number >= least && number <= most) return number
  throw new Error(`--${name} wants a number from ${least} to ${most}, not "${text}".`)
}

const here = import.meta.dirname

export const isAddress = (app: string): boolean => app.startsWith("http://")

const OPTIONS = {
  port: { type: "string", default: "4310" },
  host: { type: "string", default: "127.0.0.1" },
  data: { type: "string", default: path.join(here, "../.cache/sandbox") },
  fresh: { type: "boolean", default: false },
  app: { type: "string", default: path.join(here, "../.cache/web/latest") },
  computers: { type: "string", default: "2" },
  cases: { type: "string", default: "0" },
  conversations: { type: "string", default: "0" },
  untidy: { type: "boolean", default: false }
} as const

const parse = (args: ReadonlyArray<string>) => {
  try {
    return parseArgs({ args: [...args], options: OPTIONS }).values
  } catch (error) {
    const known = Object.keys(OPTIONS).map((name) => `--${name}`)
    throw new Error(
      `${(error as Error).message}. There are ${known.join(", ")}; sandbox/README.md says more.`,
      {
        cause: error
      }
    )
  }
}

/** Reads the command line; throws an error with one readable sentence when it makes no sense. */
export const readOptions = (args: ReadonlyArray<string>): SandboxOptions => {
  const values = parse(args)
  const { app, data, fresh, host } = values
  return {
    port: wholeNumber("port", values.port, 65_535),
    host,
    data: path.resolve(data),
    fresh,
    app: isAddress(app) ? app : path.resolve(app),
    computers: wholeNumber("computers", values.computers, COMPUTER_KINDS.length, 1),
    practice: {
      cases: wholeNumber("cases", values.cases, MOST_CASES),
      conversations: wholeNumber("conversations", values.conversations, MOST_CONVERSATIONS),
      untidy: values.untidy
    }
  }
}
