import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import * as names from "./computerNames"

const computer = (id: string, label: string, phase?: string): names.ComputerCandidate => ({
  environmentId: EnvironmentId.make(id),
  label,
  phase
})

it.each([
  [" Studio-Mac.LOCAL ", "Studio-Mac", "studio mac"],
  ["Studio - Mac", "Studio - Mac", "studio mac"],
  ["pc.local.local", "pc.local", "pc.local"],
  [".local", "", ""]
])("shows and compares the name %s", (label, shown, compared) => {
  expect(names.displayComputerName(label)).toBe(shown)
  expect(names.normalizeComputerName(label)).toBe(compared)
})

it("finds the entries that a newly paired computer leaves behind", () => {
  const stale = [computer("gone", "studio mac"), computer("failing", "STUDIO  MAC", "error")]
  const others = [
    computer("new", "Studio-Mac", "connecting"),
    computer("twin", "Studio-Mac", "connected"),
    computer("other", "Studio"),
    computer("nameless", ".local")
  ]
  const all = [...stale, ...others]
  expect(names.findStaleSameNameComputers(all, EnvironmentId.make("new"), "Studio-Mac.local")).toEqual(stale)
  expect(names.findStaleSameNameComputers(all, EnvironmentId.make("new"), ".local")).toEqual([])
})

it.each([
  ["of one name", ["张律师的MacBook-Pro.local", "张律师的MacBook Pro", "书房"], ["电脑1", "电脑2", "书房"]],
  ["of two names", ["甲", "乙", "甲", "乙"], ["电脑1", "电脑2", "电脑3", "电脑4"]],
  ["that a short name would make alike", ["张律师的MacBook Pro", "李律师的MacBook Pro"], ["电脑1", "电脑2"]],
  ["of which one has a number for its name", ["甲", "甲", "电脑1"], ["电脑2", "电脑3", "电脑1"]],
  ["without names", ["", ".local", "书房"], ["电脑1", "电脑2", "书房"]],
  [
    "with long names",
    ["张律师的MacBook Pro", "张律师的MacBook Air", "DESKTOP-8H3K2L1-OFFICE", "档案室的老电脑", ""],
    ["MacBook Pro", "MacBook Air", "DESKTOP-8H3K2…", "档案室的老电脑", "电脑"]
  ]
])("calls each by another name beside a case: those %s", (_, labels, short) => {
  const called = [...names.namesOfComputers(labels.map((label, id) => computer(`${id}`, label))).values()]
  expect(called.map((name) => name.short)).toEqual(short)
})

it("keeps the numbers of those that stay, and gives none twice", () => {
  const full = (...ids: ReadonlyArray<string>) => {
    const computers = ids.map((id) => computer(id, "张律师的电脑"))
    return [...names.namesOfComputers(computers, { old: 1, home: 2, renewed: 3, returned: 2 }).values()].map(
      (name) => name.full
    )
  }
  expect(full("renewed", "home")).toEqual(["电脑3 · 张律师的电脑", "电脑2 · 张律师的电脑"])
  expect(full("home")).toEqual(["张律师的电脑"])
  expect(full("added", "home", "returned")).toEqual([
    "电脑1 · 张律师的电脑",
    "电脑2 · 张律师的电脑",
    "电脑3 · 张律师的电脑"
  ])
})

it("says what would go with an old computer before that is decided", () => {
  const { message } = names.staleComputerAlertCopy("电脑1 · 书房", ["没写完的草稿"])
  expect(message).toContain("如果是另一台，请保留")
  expect(message).toContain("没写完的草稿、手机上看过的案件和会话会一起删除")
})

it("keeps one request for each new computer, and its name once that is known", () => {
  const request = (id: string, label?: string) => ({
    environmentId: EnvironmentId.make(id),
    label,
    awake: new Set<never>()
  })
  const waiting = [request("a"), request("b", "书房")]
  expect(names.enqueueStalePromptRequest(waiting, request("b"))).toBe(waiting)
  expect(names.enqueueStalePromptRequest(waiting, request("a", "客厅"))).toEqual([
    request("a", "客厅"),
    request("b", "书房")
  ])
  expect(names.enqueueStalePromptRequest(waiting, request("c"))).toEqual([...waiting, request("c")])
})
