import { ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { ChatAttachment, ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { mkdirSync, readFileSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { AGENT_INSTANCE } from "../agent/agentProvider.ts"
import type { Computer } from "../computer.ts"
import {
  DAY_MS,
  datedFrom,
  type PastConversation,
  type PastTurn,
  type PracticeCase
} from "../practice/practiceCase.ts"
import { scannedPage } from "../practice/scannedPage.ts"
import type { EventDraft } from "./eventLog.ts"
import { isoTime, MINUTE_MS, type PastMoment, pastTurn } from "./pastTurn.ts"
import { STEWARD_THREAD_SUFFIX } from "./threadShell.ts"

export const DEFAULT_MODEL: ModelSelection = { instanceId: AGENT_INSTANCE, model: "wulan-pro" }

export const threadCreated = (
  threadId: ThreadId,
  projectId: ProjectId,
  title: string,
  at: number
): PastMoment => ({
  at,
  drafts: [
    {
      type: "thread.created",
      payload: {
        threadId,
        projectId,
        title,
        modelSelection: DEFAULT_MODEL,
        runtimeMode: "full-access",
        interactionMode: "default",
        branch: null,
        worktreePath: null,
        createdAt: isoTime(at),
        updatedAt: isoTime(at)
      }
    }
  ]
})

const putAway = (
  threadId: ThreadId,
  put: NonNullable<PastConversation["put"]>,
  at: number,
  now: number
): PastMoment => {
  const updatedAt = isoTime(at)
  const events: Record<typeof put, EventDraft> = {
    pinned: { type: "thread.pinned", payload: { threadId, pinnedAt: updatedAt, updatedAt } },
    settled: { type: "thread.settled", payload: { threadId, settledAt: updatedAt, updatedAt } },
    archived: { type: "thread.archived", payload: { threadId, archivedAt: updatedAt, updatedAt } },
    snoozed: {
      type: "thread.snoozed",
      payload: { threadId, snoozedUntil: isoTime(now + 2 * DAY_MS), snoozedAt: updatedAt, updatedAt }
    }
  }
  return { at, drafts: [events[put]] }
}

const projectCreated = (
  projectId: ProjectId,
  opened: number,
  { emoji, title, workspaceRoot }: Pick<PracticeCase, "emoji" | "title"> & { readonly workspaceRoot: string }
): PastMoment => ({
  at: opened,
  drafts: [
    {
      type: "project.created",
      payload: {
        projectId,
        title,
        workspaceRoot,
        defaultModelSelection: DEFAULT_MODEL,
        projectIcon: { kind: "emoji", emoji },
        scripts: [],
        createdAt: isoTime(opened),
        updatedAt: isoTime(opened)
      }
    }
  ]
})

/** What belongs to no case lies in a project of its own, which every computer has under this name. */
export const WORKBENCH = ProjectId.make("veskora-workbench")

const outsideCases = (workspaceRoot: string, now: number, dated: (text: string) => string) => {
  const threadId = ThreadId.make(`${WORKBENCH}-1`)
  const asked = now - 400 * DAY_MS
  const turn: PastTurn = {
    daysAgo: 400,
    ask: "民事判决的上诉期怎么算？",
    answer: "判决书送达之日起十五日，从送达的第二天开始算。最后一天是法定节假日的，顺延到假后的第一天。"
  }
  return [
    projectCreated(WORKBENCH, asked, { emoji: "💬", title: "对话", workspaceRoot }),
    threadCreated(threadId, WORKBENCH, "上诉期怎么算", asked),
    ...pastTurn({ threadId, count: 1, turn, asked: asked + MINUTE_MS, dated })
  ]
}

const STEWARD = "本案律助"

const momentsOf = (
  practiceCase: PracticeCase,
  workspaceRoot: string,
  attach: (photo: string) => ChatAttachment,
  now: number,
  dated: (text: string) => string
): ReadonlyArray<PastMoment> => {
  const { key, title, emoji, openedDaysAgo, conversations, cause, client } = practiceCase
  const projectId = ProjectId.make(key)
  const opened = now - openedDaysAgo * DAY_MS
  const project = projectCreated(projectId, opened, { emoji, title, workspaceRoot })
  const steward: PastConversation = {
    title: STEWARD,
    turns: [
      {
        daysAgo: openedDaysAgo,
        ask: "建立案件档案。",
        answer: `档案已经建好。\n\n- 当事人：${client.replace(/（.+）$/, "")}\n- 案由：${cause}\n\n有新的材料，放进案件文件夹就可以。`
      }
    ]
  }
  const threads = [steward, ...conversations].flatMap((conversation, index) => {
    const threadId = ThreadId.make(index === 0 ? `${key}${STEWARD_THREAD_SUFFIX}` : `${key}-${index}`)
    // Minutes apart, so that no two things in a case happen at once, and none in the future.
    const askedAt = ({ daysAgo }: PastTurn) =>
      now - daysAgo * DAY_MS - (60 - 5 * Math.min(index, 10)) * MINUTE_MS
    const first = conversation.turns[0]
    const started = first === undefined ? opened : askedAt(first)
    const turns = conversation.turns.flatMap((turn, count) =>
      pastTurn({
        threadId,
        count: count + 1,
        turn,
        attachments: turn.photo === undefined ? [] : [attach(turn.photo)],
        asked: askedAt(turn) + MINUTE_MS,
        dated
      })
    )
    const end = (turns.at(-1)?.at ?? started) + MINUTE_MS
    return [
      threadCreated(threadId, projectId, conversation.title, started),
      ...turns,
      ...(conversation.put === undefined ? [] : [putAway(threadId, conversation.put, end, now)])
    ]
  })
  return [project, ...threads]
}

/** Months of conversations. Photographs lie in the cases' folders by now. */
export const seedConversations = (
  { attachments, caseFolders, orchestration }: Computer,
  cases: ReadonlyArray<PracticeCase>,
  now: number
): void => {
  const dated = datedFrom(now)
  const moments = cases.flatMap((practiceCase) => {
    const folder = path.join(caseFolders.root, practiceCase.key)
    const attach = (photo: string): ChatAttachment => {
      const bytes = readFileSync(path.join(folder, photo))
      const image = { name: path.basename(photo), mimeType: "image/png", sizeBytes: bytes.length }
      return { type: "image", id: attachments.store(image, bytes).id, ...image }
    }
    return momentsOf(practiceCase, folder, attach, now, dated)
  })
  const workbench = caseFolders.folder(path.join(caseFolders.root, WORKBENCH), true)
  // An agent can show a scan there, too. One of the cases has another of the same name.
  const scan = path.join(workbench, "证据/借条扫描件.png")
  mkdirSync(path.dirname(scan), { recursive: true })
  writeFileSync(scan, scannedPage(1))
  moments.push(...outsideCases(workbench, now, dated))
  for (const { at, drafts } of moments.toSorted((a, b) => a.at - b.at)) {
    orchestration.record(drafts, { commandId: null, at: isoTime(at) })
  }
}
