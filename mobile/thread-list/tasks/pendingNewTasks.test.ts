import { expect, it } from "vitest"
import type { ComposerDrafts } from "../../outbox/drafts/composerDraft"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import { buildPendingNewTasks } from "./pendingNewTasks"

const draft = (text: string, day: number, given: object = {}) => ({
  text,
  attachments: [],
  project: { environmentId: "office", projectId: "case", createdAt: `2026-03-0${day}` },
  ...given
})

it("lists what was begun and what waits, but no empty field and no message to a conversation", () => {
  const drafts = {
    "new-task:old": draft("起草 诉状", 1),
    "new-task:files": draft(" ", 2, { attachments: [{}, {}] }),
    "new-task:empty": draft(" \n", 3),
    "new-task:homeless": draft("没有案件", 3, { project: undefined }),
    "office:thread": draft("回复", 3)
  } as unknown as ComposerDrafts
  const message = (messageId: string, given: object = {}) =>
    ({
      environmentId: "office",
      messageId,
      text: messageId,
      createdAt: "2026-03-09",
      ...given
    }) as QueuedThreadMessage
  const creation = { projectId: "case", projectTitle: "张伟案" }
  const tasks = buildPendingNewTasks({
    drafts,
    queuedMessages: [
      message("reply"),
      message("核对金额", { creation }),
      message("更新", { creation, createdAt: "2026-03-10" })
    ]
  })
  expect(tasks.map(({ kind, projectTitle, title }) => [kind, title, projectTitle].join(" ").trim())).toEqual([
    "draft 2 个附件",
    "draft 起草 诉状",
    "pending 更新 张伟案",
    "pending 核对金额 张伟案"
  ])
})
