import { ProjectId, ThreadId, TurnId } from "@quarnix/contracts/identifiers"
import type { Computer } from "../computer.ts"
import { DEFAULT_MODEL, threadDrafts, turnDrafts } from "./conversation.ts"

/** Fills a computer that has never been used with cases to look at. */
export const seedPractice = ({ orchestration, folder }: Computer): void => {
  if (orchestration.sequence > 0) return
  const at = new Date().toISOString()
  const projectId = ProjectId.make("case-1")
  const threadId = ThreadId.make("case-1-thread-1")
  orchestration.record(
    [
      {
        type: "project.created",
        payload: {
          projectId,
          title: "林知夏诉青禾科技劳动争议案",
          workspaceRoot: `${folder}/cases/1`,
          defaultModelSelection: DEFAULT_MODEL,
          scripts: [],
          createdAt: at,
          updatedAt: at
        }
      },
      ...threadDrafts(threadId, projectId, "梳理仲裁请求", at),
      ...turnDrafts(
        threadId,
        TurnId.make("turn-1"),
        { question: "帮我列一下仲裁请求。", answer: "可以主张三项：拖欠工资、加班费和经济补偿。" },
        at,
        at
      )
    ],
    { commandId: null, at }
  )
}
