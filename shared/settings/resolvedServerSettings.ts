import type { ProjectId } from "@quarnix/contracts/identifiers"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { isProviderDriverKind } from "@quarnix/contracts/providers/providerInstances"
import { isProviderAvailable, type ServerProvider } from "@quarnix/contracts/server/providerStatus"
import { resolveProviderInstanceEnabled } from "@quarnix/contracts/settings/providerInstanceSettings"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import { entryOf } from "../entryOf.ts"

// What a computer's settings come to where one of them depends on another.

export const isModelSelectionProviderEnabled = (
  { providerInstances, providers }: Pick<ServerSettings, "providerInstances" | "providers">,
  { instanceId }: Pick<ModelSelection, "instanceId">
): boolean => {
  const instance = entryOf(providerInstances, instanceId)
  if (instance !== undefined) return resolveProviderInstanceEnabled(instance)
  return isProviderDriverKind(instanceId) && entryOf(providers, instanceId)?.enabled === true
}

/** The model that writes commit messages. `known` is what the computer says of its providers, once it has. */
export const resolveSourceControlWriterModelSelection = (
  settings: ServerSettings,
  known?: ReadonlyArray<ServerProvider>
): ModelSelection => {
  const { sourceControlWriterModelSelection: writer, textGenerationModelSelection } = settings
  if (writer === null || !isModelSelectionProviderEnabled(settings, writer)) {
    return textGenerationModelSelection
  }
  if (known === undefined) return writer
  const provider = known.find(({ instanceId }) => instanceId === writer.instanceId)
  return provider?.enabled === true && isProviderAvailable(provider) ? writer : textGenerationModelSelection
}

export const resolveProjectAgentBrowserAccess = (settings: ServerSettings, projectId: ProjectId): boolean =>
  entryOf(settings.projectAgentBrowserAccessOverrides, projectId) ?? settings.enableAgentBrowserAccess

export const resolveProjectAutoPull = (
  settings: ServerSettings,
  projectId: ProjectId,
  ownFlag = false
): boolean => entryOf(settings.projectAutoPullOverrides, projectId) ?? (ownFlag || settings.defaultAutoPull)
