import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { expect, it } from "vitest"
import { WORKBENCH_PROJECT_ID } from "../connection/workbenchProject"
import { buildCaseListEntries } from "./caseListEntries"
import { threadOf } from "./thread.testing"

const project = (id: string, title: string, environmentId = "office") =>
  ({ environmentId, id, title }) as unknown as ScopedProject

const at = (day: number) => ({
  latestUserMessageAt: `2026-03-0${day}T08:00:00.000Z`,
  updatedAt: `2026-03-0${day}T08:00:00.000Z`
})

it("cases stand in the order of what was said last, without what was archived or belongs to none", () => {
  const entries = buildCaseListEntries({
    projects: [
      // Cases without messages are sorted by the pinyin of their names.
      project("silent", "张某某案"),
      project("quiet", "陈某案"),
      project("old", "李某案"),
      project("busy", "张某案"),
      // Another computer may call its case the same.
      project("busy", "张某案", "home"),
      project(WORKBENCH_PROJECT_ID, "工作台")
    ],
    threads: [
      threadOf("a", { projectId: "old", ...at(1) }),
      threadOf("b", { projectId: "old", ...at(9), archivedAt: "2026-03-09T08:00:00.000Z" }),
      threadOf("c", { projectId: "busy", ...at(3) }),
      threadOf("d", { projectId: "busy", ...at(2) }),
      threadOf("e@home", { projectId: "busy", ...at(4) })
    ]
  })
  expect(
    entries.map(({ environmentId, latestActivityAt, projectId, threadCount }) =>
      [environmentId, projectId, threadCount, latestActivityAt?.slice(0, 10)].join(" ")
    )
  ).toEqual([
    "home busy 1 2026-03-04",
    "office busy 2 2026-03-03",
    "office old 1 2026-03-01",
    "office quiet 0 ",
    "office silent 0 "
  ])
})
