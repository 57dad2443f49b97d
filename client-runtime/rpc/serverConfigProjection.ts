import type { ServerConfig, ServerConfigStreamEvent } from "@quarnix/contracts/server/serverConfig"

/** A computer's configuration as folded from its stream, or as it was last cached. */
export interface ServerConfigProjection {
  readonly config: ServerConfig
  readonly latestEvent: ServerConfigStreamEvent
  readonly source: "live" | "cache"
}

type EventOf<Type extends ServerConfigStreamEvent["type"]> = Extract<
  ServerConfigStreamEvent,
  { readonly type: Type }
>

/** Themes and usage sources come on their own, after a snapshot that does not carry them. */
const withKept = (next: ServerConfig, current: ServerConfig): ServerConfig => {
  const { capabilities } = next.environment
  return {
    ...next,
    ...(capabilities.environmentThemes === true &&
      current.environmentThemes !== undefined && { environmentThemes: current.environmentThemes }),
    ...(capabilities.usageLimitSources === true &&
      current.usageLimitSources !== undefined && { usageLimitSources: current.usageLimitSources })
  }
}

/** Sets a field to a list, or removes it where the list is empty. */
const withList = <Key extends "environmentThemes" | "usageLimitSources">(
  config: ServerConfig,
  key: Key,
  list: NonNullable<ServerConfig[Key]>
): ServerConfig => {
  const { [key]: _, ...rest } = config
  return (list.length > 0 ? { ...rest, [key]: list } : rest) as ServerConfig
}

const foldConfig = (
  current: ServerConfig | undefined,
  event: ServerConfigStreamEvent
): ServerConfig | undefined => {
  if (event.type === "snapshot") return current === undefined ? event.config : withKept(event.config, current)
  if (current === undefined) return undefined
  switch (event.type) {
    case "keybindingsUpdated":
      return { ...current, keybindings: event.payload.keybindings, issues: event.payload.issues }
    case "providerStatuses":
      return { ...current, providers: event.payload.providers }
    case "settingsUpdated":
      return { ...current, settings: event.payload.settings }
    case "environmentThemesUpdated":
      return withList(current, "environmentThemes", event.payload.themes)
    case "usageLimitSourcesUpdated":
      return withList(current, "usageLimitSources", event.payload.sources)
  }
}

/** An update that arrives before any snapshot is ignored. */
export const applyServerConfigProjection = (
  current: ServerConfigProjection | undefined,
  event: ServerConfigStreamEvent
): ServerConfigProjection | undefined => {
  const config = foldConfig(current?.config, event)
  return config && { config, latestEvent: event, source: "live" }
}

/** The configuration without themes and usage sources, which are streamed on their own. If it has neither, the same object. */
export const withoutEnvironmentThemes = (config: ServerConfig): ServerConfig => {
  if (config.environmentThemes === undefined && config.usageLimitSources === undefined) return config
  const { environmentThemes: _themes, usageLimitSources: _sources, ...rest } = config
  return rest
}

/** Everything that a new subscriber needs to catch up with the session. */
export interface ServerConfigReplay {
  readonly projection: ServerConfigProjection
  /** 1 for the first event of the session, one more for each after it. */
  readonly revision: number
  readonly themesEvent: EventOf<"environmentThemesUpdated"> | undefined
  readonly sourcesEvent: EventOf<"usageLimitSourcesUpdated"> | undefined
}

export const advanceReplay = (
  current: ServerConfigReplay | undefined,
  event: ServerConfigStreamEvent
): ServerConfigReplay | undefined => {
  const projection = applyServerConfigProjection(current?.projection, event)
  if (projection === undefined) return undefined
  const dropped = (capability: "environmentThemes" | "usageLimitSources") =>
    event.type === "snapshot" && event.config.environment.capabilities[capability] !== true
  const themesEvent = dropped("environmentThemes") ? undefined : current?.themesEvent
  const sourcesEvent = dropped("usageLimitSources") ? undefined : current?.sourcesEvent
  return {
    projection,
    revision: (current?.revision ?? 0) + 1,
    themesEvent: event.type === "environmentThemesUpdated" ? event : themesEvent,
    sourcesEvent: event.type === "usageLimitSourcesUpdated" ? event : sourcesEvent
  }
}

export const serverConfigReplayEvents = (
  replay: ServerConfigReplay
): ReadonlyArray<ServerConfigStreamEvent> => [
  { version: 1, type: "snapshot", config: withoutEnvironmentThemes(replay.projection.config) },
  ...(replay.themesEvent === undefined ? [] : [replay.themesEvent]),
  ...(replay.sourcesEvent === undefined ? [] : [replay.sourcesEvent])
]
