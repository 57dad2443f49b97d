import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import { type ProviderInstanceLook, providerInstanceLook } from "../../models/providerInstance"

/** The agent that works on a conversation, else the one that is to. Null where its computer does not name it. */
export const resolveThreadProviderInstance = (
  providers: ReadonlyArray<ServerProvider>,
  { modelSelection, session }: ScopedThreadShell
): ProviderInstanceLook | null => {
  const instanceId = session?.providerInstanceId ?? modelSelection.instanceId
  const provider = providers.find((each) => each.instanceId === instanceId)
  return provider === undefined ? null : providerInstanceLook(provider, providers)
}
