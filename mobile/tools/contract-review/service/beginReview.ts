import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraReviewStartSource } from "@quarnix/contracts/product/reviewMethods"
import * as Schema from "effect/Schema"
import { useSyncExternalStore } from "react"
import { keptValues, waitingName } from "../../../kept/keptValues"
import type { DraftComposerAttachment } from "../../../outbox/attachments/draftAttachment"
import { composerDrafts } from "../../../outbox/drafts/composerDrafts"
import { showAlert } from "../../../platform/screen/alerts"
import { isRefusal } from "../../computers/refusal"
import { deletePages } from "../../pages/keptPages"
import { CONTRACT_DRAFT, contractPages } from "./contractPages"
import { contractReviews } from "./contractReviews"

// Every start is a review of its own for the computer, which has to be paid for. Where none is answered, nobody but the
// lawyer can tell whether it began: she sees the computer's list, and decides.

interface ReviewStart {
  /** What is reviewed. Two starts that share a name are for the same contract. */
  readonly names: ReadonlyArray<string>
  /** The pages of the contract that are kept on the phone. */
  readonly pages: ReadonlyArray<DraftComposerAttachment>
  readonly begin: () => Promise<{ readonly runId: string }>
}

export const reviewOf = (environmentId: EnvironmentId, source: VeskoraReviewStartSource): ReviewStart => {
  const begin = () => contractReviews.start(environmentId, { source })
  if (source.kind === "case_file") return { names: [`${environmentId} ${source.path}`], pages: [], begin }
  const { attachmentIds } = source
  const pages = contractPages().filter(({ uploadedAttachmentId = "" }) =>
    attachmentIds.includes(uploadedAttachmentId)
  )
  // Uploads get other names when they are sent again. The pages on the phone keep theirs.
  return { names: [...attachmentIds, ...pages.map(({ id }) => id)], pages, begin }
}

export const reviewAgain = (environmentId: EnvironmentId, runId: string): ReviewStart => ({
  names: [`${environmentId} ${runId}`],
  pages: [],
  begin: () => contractReviews.retry(environmentId, { runId })
})

/** The key under which the names of contracts are stored whose last start got no answer. */
const UNANSWERED = waitingName("", "unanswered reviews")

const isNames = Schema.is(Schema.Array(Schema.String))

const unanswered = (): ReadonlyArray<string> => keptValues.get(UNANSWERED, isNames) ?? []

const keepUnanswered = async (names: ReadonlyArray<string>): Promise<void> => {
  if (names.length === 0) keptValues.forget(UNANSWERED)
  else keptValues.keep(UNANSWERED, names)
  await keptValues.flush().catch(() => undefined)
}

const mayHaveBegun = ({ names }: Pick<ReviewStart, "names">): boolean =>
  unanswered().some((name) => names.includes(name))

/** Whether the review of these pages may have begun already. */
export const useMayHaveBegun = (pages: ReadonlyArray<DraftComposerAttachment>): boolean =>
  useSyncExternalStore(keptValues.subscribe, () => mayHaveBegun({ names: pages.map(({ id }) => id) }))

/** Resolves to whether to begin. The lawyer is asked only if it may be a second review of the same contract. */
export const isToBegin = (start: ReviewStart): Promise<boolean> =>
  new Promise((resolve) => {
    if (!mayHaveBegun(start)) return resolve(true)
    showAlert(
      "这份合同可能已经在审了",
      "上次交给电脑后没有收到确认。先到「最近审查」里看看；再开始一次，会另审一遍。",
      [
        { text: "去看看", style: "cancel", onPress: () => resolve(false) },
        { text: "再审一遍", onPress: () => resolve(true) }
      ]
    )
  })

/** Starts a review on the computer. Once that has answered, the phone deletes its pages. */
export const beginReview = async (start: ReviewStart): Promise<string> => {
  const { begin, names, pages } = start
  const others = () => unanswered().filter((name) => !names.includes(name))
  const isSecond = mayHaveBegun(start)
  await keepUnanswered([...others(), ...names])
  try {
    const { runId } = await begin()
    // In this order: an app that ends in between must not offer the same contract as if nothing had begun.
    deletePages(CONTRACT_DRAFT, pages, { releaseRemoteUploads: false })
    await composerDrafts.flush().catch(() => undefined)
    await keepUnanswered(others())
    return runId
  } catch (error) {
    if (isRefusal(error) && !isSecond) await keepUnanswered(others())
    throw error
  }
}
