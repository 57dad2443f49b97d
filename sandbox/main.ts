import * as NodeRuntime from "@effect/platform-node/NodeRuntime"
import * as Effect from "effect/Effect"
import { prepareDataFolder } from "./dataFolder.ts"
import { serveErrorSentence } from "./http/serve.ts"
import { readOptions } from "./options.ts"
import { startSandbox } from "./startSandbox.ts"
import { openStore } from "./store.ts"

const refuse = (sentence: string) => {
  process.stderr.write(`${sentence}\n`)
  process.exitCode = 1
}

try {
  const options = readOptions(process.argv.slice(2))
  prepareDataFolder(options)
  startSandbox(options, openStore(options.data)).pipe(
    Effect.tap((ready) => Effect.sync(() => process.stdout.write(`${JSON.stringify(ready)}\n`))),
    Effect.andThen(Effect.never),
    Effect.scoped,
    Effect.catchTag("ServeError", (error) => Effect.sync(() => refuse(serveErrorSentence(error, options)))),
    NodeRuntime.runMain
  )
} catch (error) {
  refuse(error instanceof Error ? error.message : String(error))
}
