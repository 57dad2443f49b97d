import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { createCachedQuery } from "../../connection/cachedQuery"
import { supportsCaseList } from "../../docket/caseListAtom"
import {
  caseDetailCacheKey,
  storedCaseMaterials,
  storedCaseOverview
} from "../../mailbox/records/syncedRecords"

interface OfCase {
  readonly projectId: string
}

/** Refuses an answer about another case: one client's matters must never show under another's name. */
const refusalOf = (answer: OfCase, asked: OfCase): string | null =>
  answer.projectId === asked.projectId ? null : "电脑端返回的案件不匹配，请重试"

/** One page on a case: parties, dates, what waits for the lawyer. */
export const caseOverviewAtom = createCachedQuery({
  method: WS_METHODS.veskoraCaseOverview,
  stored: storedCaseOverview,
  isOffered: supportsCaseList,
  cacheKey: ({ projectId }, environmentId) => caseDetailCacheKey(environmentId, projectId, "overview"),
  refusalOf
})

/** The papers of a case. */
export const caseMaterialsAtom = createCachedQuery({
  method: WS_METHODS.veskoraCaseMaterials,
  stored: storedCaseMaterials,
  isOffered: supportsCaseList,
  cacheKey: ({ projectId }, environmentId) => caseDetailCacheKey(environmentId, projectId, "materials"),
  refusalOf
})
