import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString } from "../schema.ts"

export const BROWSER_PROFILE_NAME_MAX_LENGTH = 48
export const BROWSER_PROFILE_MAX_COUNT = 24

export const BrowserProfileId = TrimmedNonEmptyString.check(
  Schema.isMaxLength(64),
  Schema.isPattern(/^\P{Cc}*$/u)
)
export type BrowserProfileId = typeof BrowserProfileId.Type

export const DEFAULT_BROWSER_PROFILE_ID: BrowserProfileId = "default"
export const INCOGNITO_BROWSER_PROFILE_ID: BrowserProfileId = "incognito"

export const BrowserProfileName = TrimmedNonEmptyString.check(
  Schema.isMaxLength(BROWSER_PROFILE_NAME_MAX_LENGTH)
)
export type BrowserProfileName = typeof BrowserProfileName.Type

export const BrowserProfileKind = Schema.Literals(["persistent", "incognito"])
export type BrowserProfileKind = typeof BrowserProfileKind.Type

/** Cookies and site data that the built-in browser keeps apart from others. */
export const BrowserProfile = Schema.Struct({
  id: BrowserProfileId,
  name: BrowserProfileName,
  kind: BrowserProfileKind
})
export type BrowserProfile = typeof BrowserProfile.Type

export const BUILT_IN_BROWSER_PROFILES: ReadonlyArray<BrowserProfile> = [
  { id: DEFAULT_BROWSER_PROFILE_ID, name: "Default", kind: "persistent" },
  { id: INCOGNITO_BROWSER_PROFILE_ID, name: "Incognito", kind: "incognito" }
]

export const isBuiltInBrowserProfileId = (id: string): boolean =>
  BUILT_IN_BROWSER_PROFILES.some((profile) => profile.id === id)

/** The profiles to offer: the built-in ones, then the user's, one per id. A saved profile always persists. */
export const resolveBrowserProfiles = (
  saved: ReadonlyArray<BrowserProfile>
): ReadonlyArray<BrowserProfile> => {
  const profiles = new Map(BUILT_IN_BROWSER_PROFILES.map((profile) => [profile.id, profile]))
  for (const profile of saved) {
    if (profiles.has(profile.id)) continue
    profiles.set(profile.id, profile.kind === "persistent" ? profile : { ...profile, kind: "persistent" })
  }
  return [...profiles.values()]
}

export const findBrowserProfile = (
  profiles: ReadonlyArray<BrowserProfile>,
  id: string | undefined
): BrowserProfile | undefined => profiles.find((profile) => profile.id === id)
