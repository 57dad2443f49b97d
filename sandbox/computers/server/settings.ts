import { DEFAULT_SERVER_SETTINGS } from "@quarnix/contracts/settings/defaultSettings"
import { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import type { ServerSettingsPatch } from "@quarnix/contracts/settings/settingsPatches"
import { keepWithheldSecrets, withholdSecrets } from "@quarnix/contracts/settings/withheldSecrets"
import type { Documents } from "../documents.ts"

type Entries = Readonly<Record<string, unknown>>

/** These are maps that belong to the user: an entry that the patch sets to null goes. */
const OVERRIDES: ReadonlySet<string> = new Set([
  "projectAgentBrowserAccessOverrides",
  "projectAutoPullOverrides",
  "usageLimitSources",
  "usagePriceOverrides"
])

/** These are changed field by field. Every other value replaces the old one whole. */
const SECTIONS: ReadonlySet<string> = new Set([
  "backgroundActivity",
  "textGenerationModelSelection",
  "sourceControlWritingStyle",
  "observability"
])

const isRecord = (value: unknown): value is Entries =>
  typeof value === "object" && value !== null && !Array.isArray(value)

const merge = (old: unknown, change: unknown): unknown =>
  isRecord(old) && isRecord(change) ? { ...old, ...change } : change

const changedValue = (key: string, old: unknown, change: unknown): unknown => {
  if (SECTIONS.has(key)) return merge(old, change)
  if (OVERRIDES.has(key)) {
    const entries = Object.entries({ ...(old as Entries), ...(change as Entries) })
    return Object.fromEntries(entries.filter(([, value]) => value !== null))
  }
  if (key === "providers") {
    const drivers = Object.entries(change as Entries).map(([driver, settings]) => [
      driver,
      merge((old as Entries)[driver], settings)
    ])
    return { ...(old as Entries), ...Object.fromEntries(drivers) }
  }
  return change
}

const applyPatch = (settings: ServerSettings, patch: ServerSettingsPatch): ServerSettings => {
  const stored: Entries = settings
  const changes = Object.entries(patch).map(([key, change]) => [key, changedValue(key, stored[key], change)])
  return keepWithheldSecrets({ ...settings, ...Object.fromEntries(changes) }, settings)
}

/** The settings document of one computer. No agent here signs in anywhere: of a credential it only keeps that it is set. */
export class Settings {
  readonly #documents: Documents
  #now: ServerSettings

  constructor(documents: Documents) {
    this.#documents = documents
    this.#now = documents.readOr("settings", ServerSettings, () => DEFAULT_SERVER_SETTINGS)
  }

  get now(): ServerSettings {
    return this.#now
  }

  change(patch: ServerSettingsPatch): ServerSettings {
    const next = withholdSecrets(applyPatch(this.#now, patch))
    this.#documents.write("settings", ServerSettings, next)
    this.#now = next
    return next
  }
}
