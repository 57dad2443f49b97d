import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import { VeskoraCaseList } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { createCachedQuery } from "../connection/cachedQuery"
import { defineStoredAnswer } from "../connection/storedAnswer"

export const supportsCaseList = ({ veskoraCase }: ExecutionEnvironmentCapabilities): boolean =>
  (veskoraCase?.version ?? 0) >= 1

/** The register of cases that a computer keeps. */
export const caseListAtom = createCachedQuery({
  method: WS_METHODS.veskoraCaseList,
  stored: defineStoredAnswer({
    answer: VeskoraCaseList,
    kind: "case-list",
    schemaVersion: 1,
    madeAt: ({ generatedAt }) => generatedAt
  }),
  isOffered: supportsCaseList,
  cacheKey: () => "snapshot"
})
