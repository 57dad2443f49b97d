import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import type { Any, AnyWithProps } from "effect/rpc/Rpc"
import * as RpcSchema from "effect/rpc/RpcSchema"
import { existsSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { samplesOf } from "./samplesOf.ts"

// Writes down what computers of today answer to these methods, so that later versions of the app can be tested with these
// answers. What is written stays as it is: nobody updates those computers.

const FOLDER = path.join(import.meta.dirname, "../mobile/frozen/answers")

const lines = (samples: ReadonlyArray<unknown>) =>
  `[\n${samples.map((sample) => `    ${JSON.stringify(sample)}`).join(",\n")}\n  ]`

for (const method of process.argv.slice(2)) {
  const rpc = WsRpcGroup.requests.get(method) as (Any & AnyWithProps) | undefined
  if (rpc === undefined) throw new Error(`There is no method "${method}".`)
  const file = path.join(FOLDER, `${method}.json`)
  if (existsSync(file))
    throw new Error(`${file} says what computers answer that are in use. Add to it by hand.`)
  const { errorSchema, successSchema } = rpc
  const isStream = RpcSchema.isStreamSchema(successSchema)
  const answer = isStream ? successSchema.success : successSchema
  const failure = isStream ? successSchema.error : errorSchema
  const parts = {
    full: samplesOf(answer, "full"),
    least: samplesOf(answer, "least"),
    failures: samplesOf(failure, "least")
  }
  const text = Object.entries(parts).map(([name, samples]) => `  "${name}": ${lines(samples)}`)
  writeFileSync(file, `{\n${text.join(",\n")}\n}\n`)
}
