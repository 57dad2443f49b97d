import { expect, it } from "vitest"
import { readScannedCode } from "./scannedCode"

const key = "k".repeat(43)

it("says in Chinese why a code cannot be used, and never quotes it", () => {
  const inAMinute = String(Math.ceil(Date.now() / 1000) + 60)
  const fields = { v: "2", r: "c1", did: "D7", pk: key, ps: key, exp: inAMinute }
  expect(readScannedCode(`veskora://pair?${new URLSearchParams(fields)}`)).toMatchObject({
    kind: "relay",
    computer: { did: "D7", pk: key }
  })
  expect(readScannedCode("https://pc.test?pk=short#token=secret")).toEqual({
    kind: "refused",
    message: "二维码中的电脑公钥无效。"
  })
  expect(readScannedCode("随便什么文字")).toMatchObject({ kind: "link", parsed: { host: "随便什么文字" } })
})
