import { expect, it } from "vitest"
import { caseMetaLine } from "./caseMetaLine"

const entry = {
  projectId: "p",
  title: "张某案",
  matterType: "litigation",
  causeOfAction: null,
  instanceLabel: "一审",
  roleLabel: "原告代理人",
  stage: { label: "庭审", index: 1, total: 3 }
}

it.each([
  [{}, "庭审 · 原告代理人"],
  [{ matterType: "non_litigation", instanceLabel: "二审" }, "非诉 · 庭审 · 二审 · 原告代理人"],
  [{ roleLabel: null }, "庭审"]
])("a case says where it stands: %j", (change, line) => {
  expect(caseMetaLine({ ...entry, ...change })).toBe(line)
})
