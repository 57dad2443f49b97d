import type { SandboxReady } from "../sandbox/startSandbox.ts"

export const sayWhereToLook = ({ app, console: page }: SandboxReady): void =>
  console.log(`
梧岚 is running; Ctrl-C ends it.
  App      ${app}
  Console  ${page}  (SMS codes, invites, pairing links, switches)
  Sign in  with 13800138000 and the code that the console shows
`)
