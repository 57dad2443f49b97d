import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationShellStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { expect, it } from "vitest"
import { environmentProjects, nameCaseAtom } from "./environmentProjects"
import { office } from "./runtime/connectionRuntime.testing"

const items = Effect.runSync(Queue.unbounded<OrchestrationShellStreamItem>())
const lists = (sequence: number, loanTitle: string) => {
  const listed = shellSnapshotFixture({ sequence, projects: ["韩清和", "罗以宁", "loan"], threads: [] })
  const projects = listed.projects.map((project) => ({
    ...project,
    title: project.id === "loan" ? loanTitle : "离婚纠纷",
    workspaceRoot: `/案/${project.id}/离婚`
  }))
  Effect.runSync(Queue.offer(items, { kind: "snapshot", snapshot: { ...listed, projects } }))
  return settled()
}

it("each case has the name that tells it from the others, and stays the same object while others change", async () => {
  const { projectAtom, projectsAtom } = environmentProjects
  appAtomRegistry.mount(projectsAtom)
  office.connect(serverConfigFixture({}), {
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () => Stream.fromQueue(items)
  })
  await lists(1, "借款")
  const before = appAtomRegistry.get(projectsAtom)
  expect(before.map(({ title }) => title)).toEqual(["韩清和 · 离婚纠纷", "罗以宁 · 离婚纠纷", "借款"])
  const [han, luo] = before
  const { environmentId } = office
  expect(appAtomRegistry.get(projectAtom({ environmentId, projectId: han!.id }))).toBe(han)
  // Another answer may call it a little different, or give no name.
  const nameCase = appAtomRegistry.get(nameCaseAtom(environmentId))
  expect([nameCase(luo!.id, "离婚案"), nameCase(luo!.id, null), nameCase(null, null)]).toEqual([
    "罗以宁 · 离婚案",
    "罗以宁 · 离婚纠纷",
    null
  ])

  await lists(2, "借款二审")
  const after = appAtomRegistry.get(projectsAtom)
  expect(after[2]!.title).toBe("借款二审")
  expect(after.slice(0, 2).every((project, place) => project === before[place])).toBe(true)
})
