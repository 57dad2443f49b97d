import { runSandbox } from "../sandbox/runSandbox.ts"
import { buildApp } from "./buildApp.ts"

const app = await buildApp()

runSandbox(["--app", app, ...process.argv.slice(2)], (ready) =>
  console.log(`
  梧岚 is running.   Ctrl-C ends it.
  App       ${ready.app}
  Console   ${ready.console}
`)
)
