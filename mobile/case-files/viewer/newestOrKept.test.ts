import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { pressInAlert, shownAlerts } from "../../platform/screen/alerts.testing"
import { UserFacingError } from "../../theme/text/errorTexts"

const paperInHand = vi.fn()
vi.doMock("../papers/paperInHand", () => ({ paperInHand }))
const { newestOrKept } = await import("./newestOrKept")

const fileOf = (version: string) => ({
  path: `cache/${version}` as const,
  name: "和解协议.docx",
  mimeType: "application/msword",
  totalBytes: 4
})

/** A paper whose text on the screen says 300,000. Its Word file may be of another version. */
const keptOf = (textVersion?: string) => ({
  forms: {
    text: { savedAt: "2026-03-02T03:00:00.000Z", bytes: 7, textVersion: "300,000" },
    docx: { savedAt: "2026-03-02T02:11:00.000Z", bytes: 4, textVersion, file: fileOf("kept") }
  }
})

const handOver = (action: "save" | "share", newest: Promise<ReturnType<typeof fileOf>>) => {
  const stop = vi.fn()
  const leaving = new AbortController()
  const given = newestOrKept({
    file: { environmentId: EnvironmentId.make("office"), relativePath: "和解协议.md", exportFormat: "docx" },
    newest,
    action,
    madeAs: "Word",
    stop,
    signal: leaving.signal
  })
  return { given, leave: () => leaving.abort(), stop }
}
const share = (newest: Promise<ReturnType<typeof fileOf>>) => handOver("share", newest)

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse("2026-03-02T03:10:00.000Z") })
  paperInHand.mockResolvedValue(keptOf("250,000"))
})
afterEach(() => {
  vi.useRealTimers()
  shownAlerts.length = 0
})

it("hands out the newest without a word, and waits for it where there is no other", async () => {
  expect(await share(Promise.resolve(fileOf("new"))).given).toMatchObject({ path: "cache/new" })
  paperInHand.mockResolvedValue({ forms: {} })
  const late = Promise.withResolvers<ReturnType<typeof fileOf>>()
  const { given } = share(late.promise)
  await vi.advanceTimersByTimeAsync(60_000)
  late.resolve(fileOf("new"))
  expect(await given).toMatchObject({ path: "cache/new" })
  expect(shownAlerts).toEqual([])
})

it("offers the kept one after five seconds, which is never handed out in place of one that came meanwhile", async () => {
  const late = Promise.withResolvers<ReturnType<typeof fileOf>>()
  const first = share(late.promise)
  await vi.advanceTimersByTimeAsync(4900)
  expect(shownAlerts).toEqual([])
  await vi.advanceTimersByTimeAsync(200)
  pressInAlert("仍分享旧稿")
  expect(await first.given).toMatchObject({ path: "cache/kept" })
  expect(first.stop).toHaveBeenCalledOnce()

  const waiting = share(late.promise)
  await vi.advanceTimersByTimeAsync(5100)
  pressInAlert("等最新的")
  const second = share(late.promise)
  await vi.advanceTimersByTimeAsync(5100)
  late.resolve(fileOf("new"))
  expect(await waiting.given).toMatchObject({ path: "cache/new" })
  pressInAlert("仍分享旧稿")
  expect(await second.given).toBeNull()
})

it("does not hand out the kept one to a lawyer who waits for the newest, if the computer goes before that has come", async () => {
  const late = Promise.withResolvers<ReturnType<typeof fileOf>>()
  const { given } = share(late.promise)
  await vi.advanceTimersByTimeAsync(5100)
  pressInAlert("等最新的")
  const kept = { ...fileOf("kept"), offlineCopy: { savedAt: "2026-03-02T02:11:00.000Z" } }
  late.resolve(kept)
  await vi.advanceTimersByTimeAsync(0)
  expect(shownAlerts.at(-1)?.[0]).toBe("电脑没有连上")
  pressInAlert("取消")
  expect(await given).toBeNull()
})

it("does not hand out the kept one if another text has come to the screen behind the question", async () => {
  const { given } = share(Promise.reject(new Error("away")))
  await vi.advanceTimersByTimeAsync(0)
  paperInHand.mockResolvedValue({ forms: { text: { ...keptOf().forms.text, textVersion: "350,000" } } })
  pressInAlert("仍分享旧稿")
  expect(await given).toBeNull()
})

it("offers no earlier one to a lawyer who has turned to something else", async () => {
  const { given, leave } = share(new Promise(() => undefined))
  leave()
  await vi.advanceTimersByTimeAsync(5100)
  expect(await given).toBeNull()
  expect(shownAlerts).toEqual([])
})

it("does not offer the newest as an earlier one where it comes while the phone looks for its own", async () => {
  const late = Promise.withResolvers<ReturnType<typeof fileOf>>()
  paperInHand.mockImplementation(async () => {
    late.resolve(fileOf("new"))
    await late.promise
    return keptOf("300,000")
  })
  const { given } = share(late.promise)
  await vi.advanceTimersByTimeAsync(5100)
  expect(shownAlerts).toEqual([])
  expect(await given).toMatchObject({ path: "cache/new" })
})

it.each([
  ["made of what she reads", "300,000", /和屏幕上的内容一致/, "分享这一份", "share"],
  ["made of an earlier text", "250,000", /的旧稿，和屏幕上的内容不一样/, "仍保存旧稿", "save"],
  ["kept by an earlier version of the app", undefined, /可能是旧稿/, "分享这一份", "share"]
] as const)("says of a copy that was %s which version it is", async (_, text, message, accept, action) => {
  paperInHand.mockResolvedValue(keptOf(text))
  const { given } = handOver(action, Promise.reject(new UserFacingError("文件不存在或已被移动")))
  await vi.advanceTimersByTimeAsync(0)
  expect(shownAlerts).toEqual([["文件不存在或已被移动", expect.stringMatching(message), expect.anything()]])
  pressInAlert(accept)
  expect(await given).toMatchObject({ path: "cache/kept" })
})
