import { readdirSync, readFileSync } from "node:fs"
import * as path from "node:path"
import { rolldown } from "rolldown"
import { runInHermes } from "../../../scripts/hermes.ts"
import type { Recording } from "./recording.ts"

const inside = path.join(import.meta.dirname, "inside")

const globals = (file: string, ...names: ReadonlyArray<string>) =>
  Object.fromEntries(
    names.map((name) => [name, [path.join(inside, file), name]] as [string, [string, string]])
  )

/** The stand-ins for the phone's system, for an engine that has nothing of Node. */
const bundleSystem = async (): Promise<string> => {
  const ofNode = readdirSync(path.join(inside, "node")).map((file) => [
    `node:${path.basename(file, ".ts")}`,
    path.join(inside, "node", file)
  ])
  const system = await rolldown({
    input: path.join(inside, "main.ts"),
    resolve: {
      alias: {
        ...Object.fromEntries(ofNode),
        "node:fs/promises": path.join(inside, "node/fs.ts"),
        "./engine/evaluate.ts": path.join(inside, "evaluate.ts"),
        "./buildFor.ts": path.join(inside, "buildFor.ts")
      }
    },
    transform: {
      inject: {
        Buffer: ["buffer", "Buffer"],
        ...globals("clock.ts", "clearImmediate", "clearInterval", "clearTimeout", "performance"),
        ...globals("clock.ts", "queueMicrotask", "setImmediate", "setInterval", "setTimeout"),
        ...globals("console.ts", "console"),
        ...globals("web.ts", "AbortController", "AbortSignal", "fetch", "WebSocket")
      }
    },
    // The replacements for Node's modules lack whatever is never called in this engine.
    shimMissingExports: true,
    logLevel: "silent"
  })
  const { output } = await system.generate({ format: "iife" })
  return output[0].code
}

export interface OpenedScreen {
  readonly reads: string
  /** Errors that nothing caught, and those that the app complained of. */
  readonly wrong: ReadonlyArray<string>
}

/** An error with the steps that led to it, each with the code that stands there. */
const withCode = (error: string, code: ReadonlyArray<string>) =>
  error
    .split("\n", 6)
    .map((step) =>
      step.replace(/\(.*:(\d+):(\d+)\)$/, (_, line, column) =>
        code[line - 1]!.slice(Math.max(0, column - 60), Number(column) + 20)
      )
    )
    .join("\n")

/** Starts the app in the phones' own engine, on the phone that was recorded, and opens the same screens. */
export const openInHermes = async (
  bundle: string,
  recording: Recording
): Promise<ReadonlyArray<OpenedScreen>> => {
  const script = [
    `var RECORDING = ${JSON.stringify(JSON.stringify(recording))}`,
    `var APP = function () {${readFileSync(bundle, "utf8")}\n}`,
    await bundleSystem()
  ].join("\n;")
  const code = script.split("\n")
  // Without the second option, all rounds of a loop share one `let`. The app is built for that, the stand-ins are not.
  const running = runInHermes(script, ["-O0", "-Xes6-block-scoping"])
  const said = await running.catch((error: Error) => `${error.message}\nIt did not get any further.`)
  return said
    .trim()
    .split("\n")
    .map((line): OpenedScreen => (line.startsWith("{") ? JSON.parse(line) : { reads: "", wrong: [line] }))
    .map(({ reads, wrong }) => ({ reads, wrong: wrong.map((error) => withCode(error, code)) }))
}
