import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import { VeskoraCaseList } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { createCachedQuery } from "../connection/cachedQuery"

export const supportsCaseList = ({ veskoraCase }: ExecutionEnvironmentCapabilities): boolean =>
  (veskoraCase?.version ?? 0) >= 1

/** The register of cases that a computer keeps. */
export const caseListAtom = createCachedQuery({
  method: WS_METHODS.veskoraCaseList,
  answer: VeskoraCaseList,
  isOffered: supportsCaseList,
  kind: "case-list",
  cacheKey: () => "snapshot",
  schemaVersion: 1
})
