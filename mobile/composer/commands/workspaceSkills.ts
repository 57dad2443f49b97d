import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { serverEnvironment } from "../../connection/environmentServers"

const RETRY_MS = 10_000

/** Until when a computer is not asked again, by computer, agent and folder. */
const askedUntil = new Map<string, number>()

/** Has the computer look up the skills of a case's folder, unless it knows them or was asked a moment ago. */
export const askForWorkspaceSkills = async (
  environmentId: EnvironmentId | null,
  provider: Pick<ServerProvider, "instanceId" | "workspaceSnapshots"> | null,
  cwd: string | null
): Promise<void> => {
  if (environmentId === null || provider === null || !cwd) return
  const { instanceId, workspaceSnapshots = [] } = provider
  const key = JSON.stringify([environmentId, instanceId, cwd])
  if (workspaceSnapshots.some((snapshot) => snapshot.cwd === cwd)) {
    askedUntil.delete(key)
    return
  }
  if (Date.now() < (askedUntil.get(key) ?? 0)) return
  askedUntil.set(key, Infinity)
  const result = await runAtomCommand(
    appAtomRegistry,
    serverEnvironment.refreshProviders,
    { environmentId, input: { instanceId, cwd } },
    { reportFailure: false, reportDefect: false }
  )
  const isKnown =
    AsyncResult.isSuccess(result) &&
    result.value.providers.some(
      (each) =>
        each.instanceId === instanceId && each.workspaceSnapshots?.some((snapshot) => snapshot.cwd === cwd)
    )
  if (!isKnown) askedUntil.set(key, Date.now() + RETRY_MS)
}
