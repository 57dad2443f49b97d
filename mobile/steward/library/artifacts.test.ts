import { expect, it } from "vitest"
import { artifactsOfStage, isSettledArtifact } from "./artifacts"

const artifact = (stage: string, statusLabel = "") => ({
  id: stage,
  title: "",
  stage,
  caseName: "",
  updatedAt: "",
  statusLabel,
  paragraphsV2: []
})

it("a stage lists its documents under both of its names, and one that is new only among all", () => {
  const all = ["收案脱敏", "收案归档", "证据研判", "案件跟进"].map((stage) => artifact(stage))
  const stagesOf = (filter: "全部" | "收案脱敏" | "请款收尾") =>
    artifactsOfStage(all, filter).map(({ stage }) => stage)
  expect(stagesOf("收案脱敏")).toEqual(["收案脱敏", "收案归档"])
  expect(stagesOf("请款收尾")).toEqual([])
  expect(stagesOf("全部")).toHaveLength(4)
})

it.each([
  ["已入卷待归档", true],
  ["待你确认", false]
])("%s: done %s", (statusLabel, expected) => {
  expect(isSettledArtifact(artifact("", statusLabel))).toBe(expected)
})
