import { type ChildProcess, spawn } from "node:child_process"
import { constants, setPriority } from "node:os"

export interface ProgramOptions {
  readonly cwd?: string
  /** Added to the environment of this process. */
  readonly env?: Readonly<Record<string, string>>
  /** From 0, as usual, to 19, which leaves the processor to everything else that wants it. */
  readonly niceness?: number
  /** The time limit in milliseconds. A program that is still running then has failed. */
  readonly timeout?: number
}

/** A program that ended badly; its message is everything it printed. */
export class ProgramError extends Error {}

const running = new Set<ChildProcess>()

/** Each program leads a process group, so that its own helpers end with it. */
const endAll = () => {
  for (const { pid } of running) {
    try {
      if (pid !== undefined) process.kill(-pid, "SIGKILL")
    } catch {
      // The program has ended by itself in the meantime.
    }
  }
}

const endWithSignal = (signal: NodeJS.Signals) => process.exit(128 + constants.signals[signal])

const SIGNALS = ["SIGINT", "SIGTERM", "SIGHUP"] as const

// Listens for signals only while a program runs: otherwise a signal means what the rest of this process makes of it.
const watchOver = (child: ChildProcess) => {
  if (running.size === 0) {
    process.on("exit", endAll)
    for (const signal of SIGNALS) process.on(signal, endWithSignal)
  }
  running.add(child)
}

const letGo = (child: ChildProcess) => {
  running.delete(child)
  if (running.size > 0) return
  process.off("exit", endAll)
  for (const signal of SIGNALS) process.off(signal, endWithSignal)
}

/** Runs a program to its end and answers with everything it printed. It never outlives this process. */
export const runProgram = (
  file: string,
  args: ReadonlyArray<string>,
  { cwd, env, niceness = 0, timeout }: ProgramOptions = {}
): Promise<string> =>
  new Promise((resolve, reject) => {
    const child = spawn(file, args, {
      cwd,
      env: { ...process.env, NO_COLOR: "1", ...env },
      stdio: ["ignore", "pipe", "pipe"],
      detached: true,
      timeout
    })
    watchOver(child)
    if (niceness > 0 && child.pid !== undefined) setPriority(child.pid, niceness)
    let output = ""
    const keep = (text: string) => (output += text)
    child.stdout.setEncoding("utf8").on("data", keep)
    child.stderr.setEncoding("utf8").on("data", keep)
    child.on("error", (error) => {
      letGo(child)
      reject(new ProgramError(`${file}: ${error.message}`))
    })
    child.on("close", (code) => {
      letGo(child)
      if (code === 0) resolve(output)
      else reject(new ProgramError(output))
    })
  })

/** Runs a program of one of the installed packages, by its file, under the Node of this process. */
export const runPackage = (file: string, args: ReadonlyArray<string>, options?: ProgramOptions) =>
  runProgram(process.execPath, [`${import.meta.dirname}/../node_modules/${file}`, ...args], options)
