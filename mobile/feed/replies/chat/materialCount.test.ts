import { expect, it } from "vitest"
import { threadMaterialCount } from "./materialCount"

it("counts each file that was sent or cited once, and no file that an answer made", () => {
  const cites = (...sources: ReadonlyArray<readonly [kind: string, sourceId: string]>) =>
    ({
      role: "assistant",
      veskora: { citations: sources.map(([kind, sourceId]) => ({ kind, sourceId })) }
    }) as never
  const sent = { role: "user", attachments: [{ id: "a" }, { id: "b" }] } as never
  const answers = [cites(["source_file", "s"], ["artifact", "letter"]), cites(["source_file", "s"])]
  expect(threadMaterialCount([sent, ...answers])).toBe(3)
})
