import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { decorateCaseEntries } from "./decorateCaseEntries"

const computer = (id: string, label: string, isConnected: boolean) => ({
  environmentId: EnvironmentId.make(id),
  label,
  connectionState: isConnected ? ("connected" as const) : ("offline" as const)
})

const entry = (environmentId: string, projectId: string, title = "借款案") => ({
  environmentId: EnvironmentId.make(environmentId),
  projectId: ProjectId.make(projectId),
  title,
  threadCount: 1,
  latestActivityAt: null
})

const shown = (
  environments: ReadonlyArray<ReturnType<typeof computer>>,
  entries: ReadonlyArray<ReturnType<typeof entry>>
) =>
  decorateCaseEntries({
    entries,
    environments,
    hiddenEnvironmentIds: new Set([EnvironmentId.make("hidden")])
  }).map(
    ({ environmentLabel, isShared, offline, projectId }) =>
      `${projectId} ${environmentLabel}${offline ? " –" : ""}${isShared ? " !" : ""}`
  )

it.each([
  [
    "a stale copy that comes after the live one goes",
    [computer("new", "Office-PC.local", true), computer("old", "office pc", false)],
    [entry("new", "a"), entry("old", "b")],
    ["a Office-PC"]
  ],
  [
    "one that comes first stays, as the live one does",
    [computer("new", "Office-PC.local", true), computer("old", "office pc", false)],
    [entry("old", "b"), entry("new", "a")],
    ["b office pc – !", "a Office-PC !"]
  ],
  [
    "two cases of one name on one sleeping computer are two",
    [computer("old", "书房", false)],
    [entry("old", "a"), entry("old", "b")],
    ["a 书房 –", "b 书房 –"]
  ],
  [
    "a hidden computer's go, an unknown one's stay",
    [],
    [entry("hidden", "a"), entry("gone", "b")],
    ["b 电脑 –"]
  ],
  [
    "what two computers have is told apart by them",
    [computer("office", "办公室", true), computer("home", "书房", false)],
    [entry("office", "a"), entry("home", "b", " 借款案"), entry("home", "c", "离婚案")],
    ["a 办公室 !", "b 书房 – !", "c 书房 –"]
  ]
])("%s", (_, environments, entries, expected) => {
  expect(shown(environments, entries)).toEqual(expected)
})
