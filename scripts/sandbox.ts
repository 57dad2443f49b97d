import { buildApp } from "./buildApp.ts"

const app = await buildApp()
process.argv.splice(2, 0, "--app", app)
await import("../sandbox/main.ts")
