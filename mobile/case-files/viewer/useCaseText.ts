import { isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ProjectReadFileResult } from "@quarnix/contracts/workspace/projectFiles"
import { useIsFocused } from "@react-navigation/native"
import * as Predicate from "effect/Predicate"
import { askAgain, useKnown } from "../../connection/cachedQuery"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { useProjects } from "../../connection/environmentProjects"
import { isOfAnotherCase } from "../caseOfAnswer"
import { caseTextAtom } from "./caseTextAtom"
import { isBase64CaseFileText } from "./isBase64CaseFileText"

/** An open pleading is read again this often, because an agent may be changing it. */
const READ_AGAIN_MS = 300_000

export interface CaseText {
  readonly text: ProjectReadFileResult | null
  /** The file has the name of a text, but its computer finds no text in it. */
  readonly isBinary: boolean
  /** From when it is, while its computer is away. */
  readonly savedAt: string | null
  readonly isWaiting: boolean
  readonly readAgain: () => void
}

/** Null for a file that is no text. */
export const useCaseText = (
  file: { readonly environmentId: EnvironmentId; readonly cwd: string; readonly fullPath: string },
  isText: boolean
): CaseText | null => {
  const { cwd, environmentId, fullPath } = file
  const cells = isText ? [caseTextAtom({ environmentId, input: { cwd, relativePath: fullPath } })] : []
  const known = useKnown(cells, useIsFocused(), READ_AGAIN_MS)[0]
  const { presentation } = useEnvironmentPresentation(environmentId)
  const cases = useProjects().filter((project) => project.environmentId === environmentId)
  if (known === undefined) return null
  const isThere = presentation === null || isReachedSoon(presentation.connection)
  const isWrong = known.answer !== null && isOfAnotherCase(fullPath, known.answer.relativePath, cases)
  const text = isWrong ? null : known.answer
  return {
    text,
    isBinary:
      text === null
        ? Predicate.hasProperty(known.error, "failure") && known.error.failure === "binary_file"
        : isBase64CaseFileText(text),
    savedAt: text !== null && !isThere ? known.fetchedAt : null,
    isWaiting: text === null && !isWrong && known.error === null && isThere,
    readAgain: () => void askAgain(cells)
  }
}
