import { settled } from "@quarnix/shared/settled.testing"
import { setFlagsFromString } from "node:v8"
import { runInNewContext } from "node:vm"
import { expect, it } from "vitest"
import { indexRecords } from "./recordIndex.ts"

it("keeps none of the indexes before it in memory", async () => {
  const indexAfter = (before?: ReturnType<typeof indexRecords>) =>
    indexRecords([{ id: "会话" }], (record) => record, before)
  let index = indexAfter()
  const first = new WeakRef(index)
  for (let change = 0; change < 3; change++) index = indexAfter(index)
  await settled()
  setFlagsFromString("--expose-gc")
  runInNewContext("gc")()
  expect(first.deref()).toBeUndefined()
  expect(index.get("会话")).toBe(index.records[0])
})
