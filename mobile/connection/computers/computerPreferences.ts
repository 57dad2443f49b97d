import { isFilled, isJsonObject } from "@quarnix/shared/jsonFields"
import { definePreferences, oneOf, type Reading, text } from "../../persistence/preferences/preferences"
import { choose } from "../../persistence/preferences/preferencesState"

/** Where a conversation started on the home screen goes. */
export type HomeConversationTarget =
  | { readonly kind: "quick" }
  | { readonly kind: "computer"; readonly environmentId: string; readonly projectId?: string }

const homeConversationTarget: Reading<HomeConversationTarget> = (value) => {
  if (!isJsonObject(value)) return undefined
  const { environmentId, kind, projectId } = value
  if (kind === "quick") return { kind }
  if (kind !== "computer" || !isFilled(environmentId)) return undefined
  if (projectId === undefined) return { kind, environmentId }
  return isFilled(projectId) ? { kind, environmentId, projectId } : undefined
}

/** Reads numbers by the ids of computers. */
const numbers: Reading<Readonly<Record<string, number>>> = (value) =>
  isJsonObject(value)
    ? Object.fromEntries(
        Object.entries(value).flatMap(([id, each]) => (typeof each === "number" ? [[id, each] as const] : []))
      )
    : undefined

export const computerPreferences = definePreferences({
  homeConversationTarget,
  /** What the screen of one computer showed last. */
  computerRouteEnvironmentId: text,
  computerRouteTab: oneOf("conversation", "cases"),
  /** Numbers that tell computers apart whose names read the same. */
  computerNumbers: numbers
})

/**
 * Forgets the case of the last lawyer when a phone changes hands: the next one may pair the same computer, and must not ask about
 * that client.
 */
export const forgetHomeTarget = (): void => choose(computerPreferences, { homeConversationTarget: undefined })
