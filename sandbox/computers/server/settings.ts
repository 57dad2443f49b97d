import { DEFAULT_SERVER_SETTINGS } from "@quarnix/contracts/settings/defaultSettings"
import { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import type { ServerSettingsPatch } from "@quarnix/contracts/settings/settingsPatches"
import { withholdSecrets } from "@quarnix/contracts/settings/withheldSecrets"
import { applyServerSettingsPatch } from "@quarnix/shared/settings/serverSettingsPatch"
import type { Documents } from "../documents.ts"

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
    const next = withholdSecrets(applyServerSettingsPatch(this.#now, patch))
    this.#documents.write("settings", ServerSettings, next)
    this.#now = next
    return next
  }
}
