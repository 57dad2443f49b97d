import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { decorateCaseEntries } from "./decorateCaseEntries"

const computer = (id: string, label: string, isConnected = true) => ({
  environmentId: EnvironmentId.make(id),
  label,
  fullName: label,
  connectionState: isConnected ? ("connected" as const) : ("offline" as const)
})

const OFFICE = computer("office", "电脑1")
const HOME = computer("home", "电脑2", false)

/** "computer:folder", and what the case is called. */
const entry = (place: string, title = "离婚纠纷") => {
  const colon = place.indexOf(":")
  return {
    environmentId: EnvironmentId.make(place.slice(0, colon)),
    projectId: ProjectId.make(place),
    title,
    folder: place.slice(colon + 1),
    threadCount: 1,
    latestActivityAt: null
  }
}

it.each([
  ["those with a name of their own", [entry("office:/案/甲"), entry("home:/案/甲", "借款")], ["", ""]],
  [
    "those of two computers, also of one that sleeps",
    [entry("office:/案/离婚"), entry("home:/案/离婚", " 离婚纠纷")],
    ["电脑1", "电脑2"]
  ],
  [
    "those of one computer, by what tells their folders apart",
    [entry("home:/案/张某/离婚"), entry("home:/案/李某/离婚"), entry("home:/案/李某/离婚-2")],
    ["张某", "李某", "离婚-2"]
  ],
  [
    "those on another drive, and inside one another",
    [entry("office:C:\\案\\离婚"), entry("office:D:\\案\\离婚"), entry("office:D:\\旧\\案\\离婚")],
    ["C:\\", "D:\\", "旧"]
  ],
  [
    "both where both are needed",
    [entry("office:/案/张某"), entry("office:/案/李某"), entry("home:/案/张某")],
    ["电脑1 · 张某", "电脑1 · 李某", "电脑2"]
  ],
  [
    "one that the phone does not know any more",
    [entry("gone:/a"), entry("office:/a")],
    ["电脑", OFFICE.label]
  ]
])("names the place of cases of one name: %s", (_, entries, places) => {
  const shown = decorateCaseEntries({ entries, environments: [OFFICE, HOME] })
  expect(shown.map(({ computerToName = "" }) => computerToName)).toEqual(places)
})

it("says which cases are out of reach", () => {
  const shown = decorateCaseEntries({
    entries: [entry("office:/a"), entry("home:/b")],
    environments: [OFFICE, HOME]
  })
  expect(shown.map(({ offline }) => offline)).toEqual([false, true])
})
