import * as NodeRuntime from "@effect/platform-node/NodeRuntime"
import * as Effect from "effect/Effect"
import { prepareDataFolder } from "./dataFolder.ts"
import { serveErrorSentence } from "./http/serve.ts"
import { readOptions } from "./options.ts"
import { type SandboxReady, startSandbox } from "./startSandbox.ts"
import { openStore } from "./store.ts"

const refuse = (sentence: string) => {
  process.stderr.write(`${sentence}\n`)
  process.exitCode = 1
}

/** Runs until the process is told to end. What cannot be done is said in one sentence. */
export const runSandbox = (args: ReadonlyArray<string>, announce: (ready: SandboxReady) => void): void => {
  try {
    const options = readOptions(args)
    prepareDataFolder(options)
    startSandbox(options, openStore(options.data)).pipe(
      Effect.tap((ready) => Effect.sync(() => announce(ready))),
      Effect.andThen(Effect.never),
      Effect.scoped,
      Effect.catchTag("ServeError", (error) => Effect.sync(() => refuse(serveErrorSentence(error, options)))),
      NodeRuntime.runMain
    )
  } catch (error) {
    refuse(error instanceof Error ? error.message : String(error))
  }
}
