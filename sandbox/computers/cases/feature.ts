import { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import type { ComputerFeature } from "../computerFeature.ts"
import type { PracticeCase } from "../practice/practiceCase.ts"

const Register = Schema.Array(VeskoraCaseListEntry)

/** Whatever else a case may be at lies between the first and the last. */
const STAGES = ["诉前准备", "审理", "执行", "已结案"]

const entryOf = ({ cause, client, key, stage, title }: PracticeCase): VeskoraCaseListEntry => {
  const isInCourt = stage.endsWith("审")
  const label = isInCourt ? "审理" : stage
  return {
    projectId: key,
    title,
    matterType: cause.startsWith("非诉") ? "non_litigation" : "litigation",
    causeOfAction: cause,
    instanceLabel: isInCourt ? stage : null,
    roleLabel: /（(.+)）$/.exec(client)?.[1] ?? null,
    stage: { label, index: STAGES.includes(label) ? STAGES.indexOf(label) : 1, total: STAGES.length }
  }
}

/** What the computer knows of its cases, beside their conversations. */
export const cases: ComputerFeature = {
  capabilities: { veskoraCase: { version: 1 } },
  start: ({ documents, orchestration }) => ({
    methods: [
      {
        capability: "veskoraCase",
        reads: {
          [WS_METHODS.veskoraCaseList]: () =>
            Effect.sync(() => {
              const now = new Date()
              return {
                generatedAt: now.toISOString(),
                today: now.toLocaleDateString("sv-SE"),
                cases: documents
                  .readOr("cases", Register, () => [])
                  .flatMap((entry) => {
                    const project = orchestration.projects.get(entry.projectId)
                    return project === undefined ? [] : [{ ...entry, title: project.title }]
                  })
              }
            })
        }
      }
    ],
    seed: (practice) => documents.write("cases", Register, practice.map(entryOf))
  })
}
