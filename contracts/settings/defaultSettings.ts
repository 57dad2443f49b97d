import * as Schema from "effect/Schema"
import { ClientSettingsSchema } from "./clientSettings.ts"
import { ServerSettings } from "./serverSettings.ts"

// A module of its own, because importing it decodes both documents.

export const DEFAULT_SERVER_SETTINGS = Schema.decodeSync(ServerSettings)({})
export const DEFAULT_CLIENT_SETTINGS = Schema.decodeSync(ClientSettingsSchema)({})

/** The default settings of a client that shows both documents as one. The two share no key. */
export const DEFAULT_UNIFIED_SETTINGS = { ...DEFAULT_SERVER_SETTINGS, ...DEFAULT_CLIENT_SETTINGS }
