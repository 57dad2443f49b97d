import type { ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { ThreadTurnStartCommand } from "@quarnix/contracts/orchestration/recordedCommands"
import {
  PROVIDER_SEND_TURN_MAX_ATTACHMENTS,
  PROVIDER_SEND_TURN_MAX_INPUT_CHARS
} from "@quarnix/contracts/orchestration/sendTurnLimits"
import { chosenModel } from "../agent/agentProvider.ts"
import type { CaseFolders } from "../files/caseFolders.ts"
import { Refused } from "../refusal.ts"
import { checkAnswers, checkDecision } from "./answersToAgent.ts"
import type { EventDraft } from "./eventLog.ts"
import type { Orchestration } from "./orchestration.ts"
import { isSamePullRequest } from "./threadProjection.ts"
import { openRequests, requestIdOf } from "./threadShell.ts"

/** A client's command whose images have been stored. */
export type Command =
  | Exclude<ClientOrchestrationCommand, { readonly type: "thread.turn.start" }>
  | ThreadTurnStartCommand

export interface Circumstances {
  readonly orchestration: Pick<Orchestration, "projects" | "threads">
  /** ISO 8601. */
  readonly now: string
  readonly caseFolders: Pick<CaseFolders, "folder">
  /** All models are there where this is left out. */
  readonly models?: ReadonlyArray<string>
  readonly notesHearing: boolean
}

type Events = ReadonlyArray<EventDraft>

type Rules = {
  readonly [Type in Command["type"]]: (
    command: Extract<Command, { readonly type: Type }>,
    circumstances: Circumstances
  ) => Events
}

const projectOf = ({ orchestration }: Circumstances, projectId: ProjectId) => {
  const project = orchestration.projects.get(projectId)
  if (project === undefined) throw new Refused("这个案件已经不在这台电脑上了。")
  return project
}

const threadOf = ({ orchestration }: Circumstances, threadId: ThreadId) => {
  const thread = orchestration.threads.get(threadId)
  if (thread === undefined) throw new Refused("这个对话已经不在这台电脑上了。")
  return thread
}

export const isBusy = ({ session }: OrchestrationThread) =>
  session?.status === "starting" || session?.status === "running"

/** Brings a thread back among the active ones. */
const wake = (thread: OrchestrationThread, reason: "user" | "activity", now: string): Events => {
  const payload = { threadId: thread.id, reason, updatedAt: now }
  return [
    ...(thread.settledOverride === "settled" ? [{ type: "thread.unsettled", payload } as const] : []),
    ...(thread.snoozedUntil == null ? [] : [{ type: "thread.unsnoozed", payload } as const])
  ]
}

/** The events of one change; none where the thread already is as it should be. */
const unless = (already: boolean, ...events: Events): Events => (already ? [] : events)

/** What the agent asked with a request that is still open. */
const openRequest = (
  thread: OrchestrationThread,
  kind: "approval" | "user-input",
  requestId: string
): unknown => {
  if (!openRequests(thread.activities, kind).includes(requestId)) {
    throw new Refused("这个请求已经处理过了。")
  }
  return thread.activities.find(
    (activity) => activity.kind === `${kind}.requested` && requestIdOf(activity) === requestId
  )?.payload
}

const created = (
  { models, orchestration, now }: Circumstances,
  threadId: ThreadId,
  thread: Pick<
    OrchestrationThread,
    | "projectId"
    | "title"
    | "modelSelection"
    | "runtimeMode"
    | "interactionMode"
    | "branch"
    | "worktreePath"
    | "createdAt"
  >
): EventDraft => {
  if (orchestration.threads.has(threadId)) throw new Refused("这个对话已经存在。")
  const { projectId, title, modelSelection, runtimeMode, interactionMode, branch, worktreePath, createdAt } =
    thread
  chosenModel(modelSelection, models)
  return {
    type: "thread.created",
    payload: {
      threadId,
      projectId,
      title,
      modelSelection,
      runtimeMode,
      interactionMode,
      branch,
      worktreePath,
      createdAt,
      updatedAt: now
    }
  }
}

const RULES: Rules = {
  "project.create": ({ projectId, title, defaultModelSelection = null, createdAt, ...command }, at) => {
    if (at.orchestration.projects.has(projectId)) throw new Refused("这个案件已经存在。")
    const workspaceRoot = at.caseFolders.folder(command.workspaceRoot, command.createWorkspaceRootIfMissing)
    return [
      {
        type: "project.created",
        payload: {
          projectId,
          title,
          workspaceRoot,
          defaultModelSelection,
          scripts: [],
          createdAt,
          updatedAt: at.now
        }
      }
    ]
  },
  "project.meta.update": ({ type: _type, commandId: _id, workspaceRoot, ...changes }, at) => {
    projectOf(at, changes.projectId)
    const moved = workspaceRoot === undefined ? {} : { workspaceRoot: at.caseFolders.folder(workspaceRoot) }
    return [{ type: "project.meta-updated", payload: { ...changes, ...moved, updatedAt: at.now } }]
  },
  "project.delete": ({ projectId, force }, at) => {
    projectOf(at, projectId)
    const threads = [...at.orchestration.threads.values()].filter((thread) => thread.projectId === projectId)
    if (threads.length > 0 && force !== true) throw new Refused("案件里还有对话，不能删除。")
    return [
      ...threads.map(({ id }): EventDraft => ({
        type: "thread.deleted",
        payload: { threadId: id, deletedAt: at.now }
      })),
      { type: "project.deleted", payload: { projectId, deletedAt: at.now } }
    ]
  },
  "thread.create": (command, at) => {
    projectOf(at, command.projectId)
    return [created(at, command.threadId, command)]
  },
  "thread.delete": ({ threadId }, at) => {
    threadOf(at, threadId)
    return [{ type: "thread.deleted", payload: { threadId, deletedAt: at.now } }]
  },
  "thread.archive": ({ threadId }, at) =>
    unless(threadOf(at, threadId).archivedAt !== null, {
      type: "thread.archived",
      payload: { threadId, archivedAt: at.now, updatedAt: at.now }
    }),
  "thread.unarchive": ({ threadId }, at) =>
    unless(threadOf(at, threadId).archivedAt === null, {
      type: "thread.unarchived",
      payload: { threadId, updatedAt: at.now }
    }),
  "thread.settle": ({ threadId }, at) =>
    unless(threadOf(at, threadId).settledOverride === "settled", {
      type: "thread.settled",
      payload: { threadId, settledAt: at.now, updatedAt: at.now }
    }),
  "thread.unsettle": ({ threadId, reason }, at) =>
    // Also where the thread never was settled by hand: it would otherwise settle by its age.
    unless(threadOf(at, threadId).settledOverride === "active", {
      type: "thread.unsettled",
      payload: { threadId, reason, updatedAt: at.now }
    }),
  "thread.snooze": ({ threadId, snoozedUntil }, at) => {
    threadOf(at, threadId)
    if (!(Date.parse(snoozedUntil) > Date.parse(at.now))) throw new Refused("提醒时间已经过去。")
    const payload = { threadId, snoozedUntil, snoozedAt: at.now, updatedAt: at.now }
    return [{ type: "thread.snoozed", payload }]
  },
  "thread.unsnooze": ({ threadId, reason }, at) =>
    unless(threadOf(at, threadId).snoozedUntil == null, {
      type: "thread.unsnoozed",
      payload: { threadId, reason, updatedAt: at.now }
    }),
  "thread.pin": ({ threadId, orderKey }, at) => [
    ...wake(threadOf(at, threadId), "user", at.now),
    {
      type: "thread.pinned",
      payload: {
        threadId,
        pinnedAt: at.now,
        ...(orderKey === undefined ? {} : { pinOrderKey: orderKey }),
        updatedAt: at.now
      }
    }
  ],
  "thread.unpin": ({ threadId }, at) =>
    unless(threadOf(at, threadId).pinnedAt == null, {
      type: "thread.unpinned",
      payload: { threadId, updatedAt: at.now }
    }),
  "thread.pin.reorder": ({ threadId, orderKey }, at) => {
    if (threadOf(at, threadId).pinnedAt == null) throw new Refused("这个对话没有置顶。")
    return [{ type: "thread.pin-reordered", payload: { threadId, orderKey, updatedAt: at.now } }]
  },
  "thread.active.reorder": ({ threadId, orderKey }, at) => {
    threadOf(at, threadId)
    return [
      { type: "thread.meta-updated", payload: { threadId, activeOrderKey: orderKey, updatedAt: at.now } }
    ]
  },
  "thread.meta.update": ({ type: _type, commandId, expectedBranch, regenerateTitle, ...changes }, at) => {
    const thread = threadOf(at, changes.threadId)
    if (changes.modelSelection !== undefined) chosenModel(changes.modelSelection, at.models)
    if (expectedBranch !== undefined && expectedBranch !== thread.branch) {
      throw new Refused("对话所在的分支已经改变。")
    }
    const asked =
      regenerateTitle === undefined
        ? {}
        : { regenerateTitle, titleRegeneration: { requestId: commandId, startedAt: at.now } }
    const renamed =
      changes.title === undefined ? {} : { previousTitle: thread.title, titleRegeneration: null }
    return [{ type: "thread.meta-updated", payload: { ...changes, ...asked, ...renamed, updatedAt: at.now } }]
  },
  "thread.pull-request.link": ({ threadId, host, repository, number, url, source }, at) => {
    threadOf(at, threadId)
    const link = { host, repository, number, url, source, linkedAt: at.now, snapshot: null, stack: null }
    return [{ type: "thread.pull-request-linked", payload: { threadId, link, updatedAt: at.now } }]
  },
  "thread.pull-request.unlink": ({ threadId, host, repository, number }, at) => {
    const key = { host, repository, number }
    return unless(!threadOf(at, threadId).pullRequests.some((link) => isSamePullRequest(link, key)), {
      type: "thread.pull-request-unlinked",
      payload: { threadId, ...key, updatedAt: at.now }
    })
  },
  "thread.runtime-mode.set": ({ threadId, runtimeMode }, at) =>
    unless(threadOf(at, threadId).runtimeMode === runtimeMode, {
      type: "thread.runtime-mode-set",
      payload: { threadId, runtimeMode, updatedAt: at.now }
    }),
  "thread.interaction-mode.set": ({ threadId, interactionMode }, at) =>
    unless(threadOf(at, threadId).interactionMode === interactionMode, {
      type: "thread.interaction-mode-set",
      payload: { threadId, interactionMode, updatedAt: at.now }
    }),
  "thread.turn.start": (command, at) => {
    const { threadId, message, bootstrap, createdAt } = command
    if (message.text.length > PROVIDER_SEND_TURN_MAX_INPUT_CHARS)
      throw new Refused("消息太长，请分几次发送。")
    if (message.attachments.length > PROVIDER_SEND_TURN_MAX_ATTACHMENTS) {
      throw new Refused(`一条消息最多带 ${PROVIDER_SEND_TURN_MAX_ATTACHMENTS} 个附件。`)
    }
    if (bootstrap?.prepareWorktree !== undefined) {
      throw new Refused("案件文件夹没有版本记录，不能另建工作目录。")
    }
    const { createThread } = bootstrap ?? {}
    if (createThread !== undefined) projectOf(at, createThread.projectId)
    const opened = createThread === undefined ? [] : [created(at, threadId, createThread)]
    const thread = opened.length > 0 ? undefined : threadOf(at, threadId)
    const { modelSelection, titleSeed, runtimeMode, interactionMode, sourceProposedPlan } = command
    if (modelSelection !== undefined) chosenModel(modelSelection, at.models)
    return [
      ...opened,
      ...(thread === undefined ? [] : wake(thread, "activity", at.now)),
      {
        type: "thread.message-sent",
        payload: {
          threadId,
          messageId: message.messageId,
          role: "user",
          text: message.text,
          ...(message.attachments.length === 0 ? {} : { attachments: message.attachments }),
          turnId: null,
          streaming: false,
          createdAt,
          updatedAt: at.notesHearing ? at.now : createdAt,
          ...(thread !== undefined && isBusy(thread) ? { veskora: { steering: true } } : {})
        }
      },
      {
        type: "thread.turn-start-requested",
        payload: {
          threadId,
          messageId: message.messageId,
          ...(modelSelection === undefined ? {} : { modelSelection }),
          ...(titleSeed === undefined ? {} : { titleSeed }),
          runtimeMode,
          interactionMode,
          ...(sourceProposedPlan === undefined ? {} : { sourceProposedPlan }),
          createdAt
        }
      }
    ]
  },
  "thread.turn.interrupt": ({ threadId, turnId, createdAt }, at) =>
    unless(!isBusy(threadOf(at, threadId)), {
      type: "thread.turn-interrupt-requested",
      payload: { threadId, ...(turnId === undefined ? {} : { turnId }), createdAt }
    }),
  "thread.approval.respond": ({ threadId, requestId, decision, createdAt }, at) => {
    checkDecision(openRequest(threadOf(at, threadId), "approval", requestId), decision)
    return [
      { type: "thread.approval-response-requested", payload: { threadId, requestId, decision, createdAt } }
    ]
  },
  "thread.user-input.respond": ({ threadId, requestId, answers, attachmentsByQuestionId, createdAt }, at) => {
    checkAnswers(
      openRequest(threadOf(at, threadId), "user-input", requestId),
      answers,
      attachmentsByQuestionId
    )
    return [
      {
        type: "thread.user-input-response-requested",
        payload: {
          threadId,
          requestId,
          answers,
          ...(attachmentsByQuestionId === undefined ? {} : { attachmentsByQuestionId }),
          createdAt
        }
      }
    ]
  },
  // Closed unanswered: an answer without a single question.
  "thread.user-input.dismiss": ({ threadId, requestId, createdAt }, at) => {
    openRequest(threadOf(at, threadId), "user-input", requestId)
    return [
      {
        type: "thread.user-input-response-requested",
        payload: { threadId, requestId, answers: {}, createdAt }
      }
    ]
  },
  "thread.checkpoint.revert": ({ threadId, turnCount, createdAt }, at) => {
    const thread = threadOf(at, threadId)
    if (isBusy(thread)) throw new Refused("助理还在工作，请先停止再回退。")
    if (turnCount > 0 && !thread.checkpoints.some((point) => point.checkpointTurnCount === turnCount)) {
      throw new Refused("找不到要回退到的位置。")
    }
    return [{ type: "thread.checkpoint-revert-requested", payload: { threadId, turnCount, createdAt } }]
  },
  "thread.session.stop": ({ threadId, onlyIfSettled, createdAt }, at) => {
    const { session, settledOverride } = threadOf(at, threadId)
    const stays = onlyIfSettled === true && settledOverride !== "settled"
    return unless(session === null || session.status === "stopped" || stays, {
      type: "thread.session-stop-requested",
      payload: { threadId, createdAt }
    })
  }
}

/** What a command changes. Throws a refusal where it cannot be carried out. */
export const commandEvents = (command: Command, circumstances: Circumstances): Events =>
  (RULES[command.type] as (command: Command, circumstances: Circumstances) => Events)(command, circumstances)
