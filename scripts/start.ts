import { runSandbox } from "../sandbox/runSandbox.ts"
import { buildApp } from "./buildApp.ts"
import { sayWhereToLook } from "./sayWhereToLook.ts"

const app = await buildApp()
runSandbox(["--app", app, ...process.argv.slice(2)], sayWhereToLook)
