import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Scope from "effect/Scope"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import { RecentRequests } from "../console/recentRequests.ts"
import { openStore } from "../store.ts"
import { computerKinds, type Practice } from "./computerIdentity.ts"
import type { ComputerKind } from "./computerKind.ts"
import { Phone } from "./phone.testing.ts"
import { startComputers } from "./startComputers.ts"

export interface TestSandbox {
  readonly office: ConsoleComputer
  readonly home: ConsoleComputer
  /** Older than the others, and there only if it is asked for. */
  readonly archive: ConsoleComputer | undefined
  /** In the order in which they were started. */
  readonly all: ReadonlyArray<ConsoleComputer>
  readonly requests: RecentRequests
  /** Where the folders of the office's cases lie on this machine. */
  readonly officeCases: string
  /** Ends both servers, and deletes what they remembered unless the folder was given. */
  readonly stop: () => Promise<void>
}

export interface TestSandboxOptions {
  /** What was remembered in there is known again. Without it both begin anew, in a temporary folder. */
  readonly folder?: string
  /** Between two pieces of an answer. */
  readonly agentPaceMs?: number
  readonly computers?: 2 | 3
  /** At least so much on the office's computer, and the untidy ones if they are wanted. */
  readonly practice?: Partial<Practice>
  /** What differs from the usual computer of the office. */
  readonly office?: Partial<ComputerKind>
}

/** Pairs one more phone with a computer. */
export const pairPhone = async ({ renewPairingLink, state }: ConsoleComputer): Promise<Phone> => {
  await Effect.runPromise(renewPairingLink)
  return Phone.pair((await Effect.runPromise(state)).pairingLink)
}

/** The computers in this process, on free ports. */
export const startTestSandbox = async ({
  folder,
  agentPaceMs = 2,
  computers: count = 2,
  practice = {},
  office: otherwise = {}
}: TestSandboxOptions = {}): Promise<TestSandbox> => {
  const data = folder ?? mkdtempSync(path.join(tmpdir(), "veskora-sandbox-"))
  const store = openStore(data)
  const requests = new RecentRequests()
  const scope = Effect.runSync(Scope.make())
  const place = { store, data, requests, host: "127.0.0.1", paceMs: agentPaceMs }
  const [first, ...others] = computerKinds(count, { cases: 0, conversations: 0, ...practice })
  const computers = startComputers([{ ...first!, ...otherwise }, ...others], place)
  const all = await Effect.runPromise(Scope.provide(computers, scope))
  const [office, home, archive] = all
  const stop = async () => {
    await Effect.runPromise(Scope.close(scope, Exit.void))
    store.close()
    if (folder === undefined) rmSync(data, { recursive: true })
  }
  return {
    office: office!,
    home: home!,
    archive,
    all,
    requests,
    officeCases: path.join(data, "computers/office/案件"),
    stop
  }
}
