import * as Schema from "effect/Schema"
import type { Documents } from "../documents.ts"

/** A file that was not there before, as a patch that tools can apply. */
export const newFileDiff = (file: string, text: string): string => {
  const lines = text.replace(/\n$/, "").split("\n")
  return [
    `diff --git a/${file} b/${file}`,
    "new file mode 100644",
    "--- /dev/null",
    `+++ b/${file}`,
    `@@ -0,0 +1,${lines.length} @@`,
    ...lines.map((line) => `+${line}`),
    ""
  ].join("\n")
}

/** What each turn changed in its case's folder. */
export class TurnDiffs {
  readonly #documents: Documents

  constructor(documents: Documents) {
    this.#documents = documents
  }

  write(threadId: string, turnCount: number, diff: string): void {
    this.#documents.write(`diff ${threadId} ${turnCount}`, Schema.String, diff)
  }

  /** What came between two checkpoints. */
  between(threadId: string, from: number, to: number): string {
    let diff = ""
    for (let turnCount = from + 1; turnCount <= to; turnCount++) {
      diff += this.#documents.readOr(`diff ${threadId} ${turnCount}`, Schema.String, () => "")
    }
    return diff
  }
}
