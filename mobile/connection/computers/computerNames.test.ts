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

it("hides a computer only while one of its name is connected", () => {
  const others = [computer("old", "studio mac", "error"), computer("nameless", " "), computer("home", "家")]
  const named = (phase: string) => computer("new", "Studio-Mac", phase)
  const nameless = computer("nameless twin", "", "connected")
  expect(names.hiddenStaleEnvironmentIds([...others, nameless, named("connected")])).toEqual(new Set(["old"]))
  expect(names.hiddenStaleEnvironmentIds([...others, nameless, named("connecting")])).toEqual(new Set())
})

it("asks in words that fit the number of computers", () => {
  const one = names.staleComputersAlertCopy([{ label: "书房.local" }], false)
  expect(one.title).toBe("发现一台同名的旧电脑")
  expect(one.message).toBe(
    "“书房”已经连不上了，可能是换过电脑或重装过。要把它从手机上移除吗？只删除手机上的连接记录，不影响那台电脑里的数据。"
  )
  const three = names.staleComputersAlertCopy([{ label: "书房" }, { label: "书房" }, { label: "客厅" }], true)
  expect(three.title).toBe("发现 3 台同名的旧电脑")
  expect(three.message).toContain("“书房”、“客厅”已经连不上了")
  expect(three.message).toContain(
    "要把它们从手机上移除吗？手机上的连接记录和还没发出的消息会一起删除，不影响那些电脑里的数据。"
  )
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
