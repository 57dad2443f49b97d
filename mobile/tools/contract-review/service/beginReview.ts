import { EnvironmentRpcUnavailableError, isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import {
  VeskoraReviewError,
  type VeskoraReviewListItem,
  type VeskoraReviewStartSource
} from "@quarnix/contracts/product/reviewMethods"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { whyAway } from "../../../connection/away"
import { composerDrafts } from "../../../outbox/drafts/composerDrafts"
import type { FilePath } from "../../../platform/storage/files/filePath"
import { files } from "../../../platform/storage/files/files"
import { UserFacingError } from "../../../theme/text/errorTexts"
import { contractPages, forgetContractPages } from "./contractPages"
import { contractReviews } from "./contractReviews"

// Every start is a review of its own for the computer, which has to be paid for. Where the connection ends before it has
// answered, its list of reviews tells whether the last start arrived.

const FILE: FilePath = "document/contract-review/last-start.json"

const LastStart = Schema.fromJsonString(
  Schema.Struct({
    environmentId: EnvironmentId,
    projectId: Schema.NullOr(Schema.String),
    /** What is to be reviewed. */
    subject: Schema.String,
    /** The reviews that the computer had before. */
    earlier: Schema.Array(Schema.String)
  })
)
type LastStart = typeof LastStart.Type

const uploadSubject = (attachmentIds: ReadonlyArray<string>): string => `upload ${attachmentIds.join(" ")}`

export const subjectOf = (source: VeskoraReviewStartSource): string =>
  source.kind === "upload" ? uploadSubject(source.attachmentIds) : `file ${source.path}`

/** The reviews that were found by their starts. Whoever was just on her way to start one again is led to it. */
const found = new Map<string, string>()

const forgetStart = () => files.remove(FILE).catch(() => undefined)

/** To be called with each list of a computer's reviews. It may show the one whose start was not answered. */
export const findLastStart = async (
  environmentId: EnvironmentId,
  runs: ReadonlyArray<VeskoraReviewListItem>
): Promise<void> => {
  const text = await files.readText(FILE)
  const start = text === null ? null : Option.getOrNull(Schema.decodeOption(LastStart)(text))
  if (start?.environmentId !== environmentId) return
  const run = runs.find(
    ({ projectId, runId }) =>
      !start.earlier.includes(runId) && (projectId === null || projectId === start.projectId)
  )
  if (run === undefined) return
  found.set(start.subject, run.runId)
  await forgetStart()
  await composerDrafts.ensureLoaded()
  const pages = contractPages().map(({ uploadedAttachmentId = "" }) => uploadedAttachmentId)
  if (uploadSubject(pages) === start.subject) forgetContractPages({ areTaken: true })
}

/** The computer has certainly not begun. */
const isRefusal = (error: unknown): boolean =>
  error instanceof VeskoraReviewError || error instanceof EnvironmentRpcUnavailableError

type Begin = () => Promise<{ readonly runId: string }>

const underWay = new Map<string, Promise<string>>()

/** Has the computer begin a review, unless the last attempt did, or still may: then it answers with that one. */
export const beginReview = (start: Omit<LastStart, "earlier">, begin: Begin): Promise<string> => {
  const { subject } = start
  const beginning = underWay.get(subject) ?? beginOnce(start, begin).finally(() => underWay.delete(subject))
  underWay.set(subject, beginning)
  return beginning
}

const beginOnce = async (
  { environmentId, projectId, subject }: Omit<LastStart, "earlier">,
  begin: Begin
): Promise<string> => {
  const runs = await contractReviews.list(environmentId, {}).then(
    (answer) => answer.runs,
    (error: unknown) => {
      if (isLostConnection(error)) throw new UserFacingError(whyAway())
      return []
    }
  )
  await findLastStart(environmentId, runs)
  const begun = runs.find(({ runId }) => runId === found.get(subject))
  found.delete(subject)
  // Whoever has a contract reviewed that was reviewed before means it.
  if (begun !== undefined && !["completed", "failed"].includes(begun.status)) {
    return begun.runId
  }

  const start = { environmentId, projectId, subject, earlier: runs.map(({ runId }) => runId) }
  await files.write(FILE, Schema.encodeSync(LastStart)(start)).catch(() => undefined)
  try {
    const { runId } = await begin()
    await forgetStart()
    return runId
  } catch (error) {
    if (isRefusal(error)) await forgetStart()
    throw error
  }
}
