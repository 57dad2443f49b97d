import { expect, it } from "vitest"
import {
  formatAppUpdateStatusLabel,
  formatCurrentAppUpdateLabel,
  spokenAppUpdateProgress
} from "./appUpdateTexts"

it.each([
  [0.456, "正在下载 46%", "正在下载新版本 40%"],
  [0.999, "正在下载 100%", "正在下载新版本 90%"],
  [1.7, "正在下载 100%", "正在下载新版本 100%"],
  [-0.2, "正在下载 0%", "正在下载新版本 0%"],
  [null, "正在下载…", "正在下载新版本"],
  [Infinity, "正在下载…", "正在下载新版本"]
])("says how far a download of %s is", (progress, shown, spoken) => {
  expect(formatAppUpdateStatusLabel("downloading", progress)).toBe(shown)
  expect(spokenAppUpdateProgress(progress)).toBe(spoken)
})

it("names the running version by its date and the beginning of its id", () => {
  const createdAt = new Date(new Date().getFullYear(), 2, 7, 9, 5)
  const running = { id: "0123456789", createdAt, isEmbedded: false }
  expect(formatCurrentAppUpdateLabel(running)).toBe("更新于 3月7日 09:05 · 01234567")
  expect(formatCurrentAppUpdateLabel({ ...running, id: "" })).toBe("更新信息不可用")
  expect(formatCurrentAppUpdateLabel({ ...running, createdAt: new Date(Number.NaN) })).toBe("更新信息不可用")
  expect(formatCurrentAppUpdateLabel({ ...running, isEmbedded: true })).toBe("内置版本")
})
