import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { ProjectReadFileResult } from "@quarnix/contracts/workspace/projectFiles"
import { createCachedQuery } from "../../connection/cachedQuery"
import { defineStoredAnswer } from "../../connection/storedAnswer"

export const storedCaseText = defineStoredAnswer({
  answer: ProjectReadFileResult,
  kind: "case-text",
  schemaVersion: 1,
  madeAt: () => undefined
})

/** A text of a case. Once read, it is kept for places without a network. */
export const caseTextAtom = createCachedQuery({
  method: WS_METHODS.projectsReadFile,
  stored: storedCaseText,
  isOffered: () => true,
  cacheKey: ({ cwd, relativePath }) => JSON.stringify([cwd, relativePath])
})
