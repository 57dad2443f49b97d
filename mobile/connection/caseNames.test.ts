import { expect, it } from "vitest"
import { namesInParts } from "./caseNames"

const LABELS = new Map([
  ["office", "电脑1"],
  ["home", "电脑2"]
])

/** `place` is "computer:folder". */
const entry = (place: string, title = "离婚纠纷") => {
  const [environmentId = "", ...folder] = place.split(":")
  return {
    environmentId,
    environmentLabel: LABELS.get(environmentId) ?? "电脑",
    folder: folder.join(":"),
    title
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
    "those of which one has the folder of that name",
    [entry("office:/案/离婚纠纷"), entry("office:/案/离婚纠纷 2", "离婚 纠纷")],
    ["", "离婚纠纷 2"]
  ],
  ["one that the phone does not know any more", [entry("gone:/a"), entry("office:/a")], ["电脑", "电脑1"]]
])("names the place of cases of one name: %s", (_, entries, places) => {
  const names = namesInParts(entries)
  expect(entries.map((each) => names.get(each)?.place ?? "")).toEqual(places)
})
