import { runSandbox } from "./runSandbox.ts"

// Programs read this line to learn every address.
runSandbox(process.argv.slice(2), (ready) => process.stdout.write(`${JSON.stringify(ready)}\n`))
