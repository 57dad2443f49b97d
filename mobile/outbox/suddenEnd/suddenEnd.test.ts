import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { createInterface } from "node:readline"
import { expect, it } from "vitest"
import type { Told } from "./writer.testing"

/** `SUDDEN_ENDS=1000` tries it as often as one would wish before a release. */
const ENDS = Number(process.env["SUDDEN_ENDS"] ?? 16)
const PHONES = 8

/** Long enough that much of what was written has to be there the next time. */
const LONGEST_LIFE_MS = 3000

const here = import.meta.dirname
const ARGUMENTS = [
  "--disable-warning=MODULE_TYPELESS_PACKAGE_JSON",
  "--import",
  path.join(here, "appInNode.testing.ts"),
  path.join(here, "writer.testing.ts")
]

type ToldAs<Kind extends Told["kind"]> = Extract<Told, { readonly kind: Kind }>

interface Life {
  readonly found: ToldAs<"found">
  /** What was written more than a second before the end. */
  readonly old: ReadonlyArray<string>
  /** What the user has taken away. */
  readonly deleted: ReadonlyArray<string>
}

/** Lets someone write on the phone for so long, and ends the process without a word. */
const live = async (phone: string, name: string, ms: number): Promise<Life> => {
  const writer = spawn(process.execPath, [...ARGUMENTS, phone, name], { stdio: ["ignore", "pipe", "pipe"] })
  let complaint = ""
  writer.stderr.on("data", (text) => (complaint += text))
  const told: Array<Told> = []
  for await (const line of createInterface({ input: writer.stdout })) {
    if (told.length === 0) setTimeout(() => writer.kill("SIGKILL"), ms)
    // The last line may be cut off.
    if (line.endsWith("}")) told.push(JSON.parse(line))
  }
  if (writer.exitCode === null && writer.signalCode === null) await once(writer, "exit")
  const found = told.find((each) => each.kind === "found")
  if (found === undefined || complaint !== "") throw new Error(`The writer ended by itself: ${complaint}`)
  return {
    found,
    old: told.flatMap((each) => (each.kind === "isOld" ? [each.word] : [])),
    deleted: told.flatMap((each) => (each.kind === "deletes" ? [each.word] : []))
  }
}

const twice = (words: ReadonlyArray<string>) => words.filter((word, index) => words.indexOf(word) !== index)

it(
  `a phone that dies at any moment, ${ENDS} times, loses a second of typing at most, doubles nothing, and can open each file`,
  { timeout: 180_000 + ENDS * 4000 },
  async () => {
    let kept = 0
    const die = async () => {
      const phone = mkdtempSync(path.join(tmpdir(), "veskora-phone-"))
      let safe: ReadonlyArray<string> = []
      for (let life = 0; life <= ENDS / PHONES; life++) {
        const { deleted, found, old } = await live(phone, `${life}`, Math.random() * LONGEST_LIFE_MS)
        const there = new Set(found.words)
        expect({
          lost: safe.filter((word) => !there.has(word)),
          doubled: twice(found.words),
          missingFiles: found.missingFiles
        }).toEqual({ lost: [], doubled: [], missingFiles: [] })
        kept += safe.length
        safe = [...found.words, ...old].filter((word) => !deleted.includes(word))
      }
      rmSync(phone, { recursive: true })
    }
    await Promise.all(Array.from({ length: PHONES }, die))
    expect(kept).toBeGreaterThan(ENDS)
  }
)
