import { expect, it } from "vitest"
import { readScannedCode } from "./scannedCode"

const key = "k".repeat(43)

const codeOf = (secondsLeft: number) => {
  const exp = String(Math.ceil(Date.now() / 1000) + secondsLeft)
  return `veskora://pair?${new URLSearchParams({ v: "2", r: "c1", did: "D7", pk: key, ps: key, exp })}`
}

it.each([
  ["ahead", -3600, "二维码已过期，请在电脑上刷新。"],
  ["behind", 3600, "二维码无效，请在电脑上刷新后重新扫码。"]
])("says what to do when the phone's clock is %s, which no new code helps", (_, secondsLeft, why) => {
  expect(readScannedCode(codeOf(secondsLeft))).toEqual({
    kind: "refused",
    message: `${why}\n如果刷新后仍然无效，请把手机和电脑的日期时间都设为自动。`
  })
})

it("says in Chinese why a code cannot be used, and never quotes it", () => {
  expect(readScannedCode(codeOf(60))).toMatchObject({
    kind: "relay",
    computer: { did: "D7", pk: key }
  })
  expect(readScannedCode("https://pc.test?pk=short#token=secret")).toEqual({
    kind: "refused",
    message: "二维码中的电脑公钥无效。"
  })
  expect(readScannedCode("随便什么文字")).toMatchObject({ kind: "link", parsed: { host: "随便什么文字" } })
})
