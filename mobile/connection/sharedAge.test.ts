import { expect, it } from "vitest"
import { sharedAge } from "./sharedAge"

it("a computer that is no longer used makes nothing of the others seem old", () => {
  const [desk, laptop, old] = [
    { name: "台式机", at: "2026-12-26T10:20:00.000Z" },
    { name: "笔记本", at: "2026-12-26T09:00:00.000Z" },
    { name: "旧电脑", at: "2026-09-20T09:00:00.000Z" }
  ] as const
  expect(sharedAge([old, desk, laptop])).toEqual({ at: laptop.at, older: "，旧电脑 的更早" })
  expect(sharedAge([old])).toEqual({ at: old.at, older: "" })
  expect(sharedAge([])).toEqual({ at: null, older: "" })
})
