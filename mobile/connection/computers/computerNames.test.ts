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

it("calls each of several computers by another name", () => {
  const computers = [
    computer("office", "张律师的MacBook-Pro.local"),
    computer("home", "张律师的MacBook Pro"),
    computer("study", "书房.local"),
    computer("nameless", ".local")
  ]
  const called = (of: typeof computers) => [...names.namesOfComputers(of).values()]
  expect(called(computers)).toEqual([
    "电脑1 · 张律师的MacBook-Pro",
    "电脑2 · 张律师的MacBook Pro",
    "书房",
    "电脑"
  ])
  expect(called([...computers.slice(1), computer("other", "")])).toEqual([
    "张律师的MacBook Pro",
    "书房",
    "电脑1",
    "电脑2"
  ])
})

it("says what would go with an old computer before that is decided", () => {
  const { message } = names.staleComputerAlertCopy("电脑1 · 书房", ["没写完的草稿"])
  expect(message).toContain("如果是另一台，请保留")
  expect(message).toContain("没写完的草稿、手机上看过的案件和会话会一起删除")
})

it("keeps one request for each new computer, and its name once that is known", () => {
  const request = (id: string, label?: string) => ({ environmentId: EnvironmentId.make(id), label })
  const waiting = [request("a"), request("b", "书房")]
  expect(names.enqueueStalePromptRequest(waiting, request("b"))).toBe(waiting)
  expect(names.enqueueStalePromptRequest(waiting, request("a", "客厅"))).toEqual([
    request("a", "客厅"),
    request("b", "书房")
  ])
  expect(names.enqueueStalePromptRequest(waiting, request("c"))).toEqual([...waiting, request("c")])
})
