import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  OrchestrationThread,
  OrchestrationThreadShell
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationProjectShell } from "@quarnix/contracts/orchestration/projects"

/** A record that says to which computer it belongs, so that one list can hold those of several. */
export type Scoped<A> = A & { readonly environmentId: EnvironmentId }

export type ScopedProject = Scoped<OrchestrationProjectShell>
/** `isOutOfReach`: its agent was at work when its computer was last heard, and nobody knows what came of it. */
export type ScopedThreadShell = Scoped<OrchestrationThreadShell> & { readonly isOutOfReach?: true }
export type ScopedThread = Scoped<OrchestrationThread>

const scope = <A extends object>(environmentId: EnvironmentId, record: A): Scoped<A> => ({
  ...record,
  environmentId
})

export const scopeProject: (
  environmentId: EnvironmentId,
  project: OrchestrationProjectShell
) => ScopedProject = scope
export const scopeThreadShell: (
  environmentId: EnvironmentId,
  thread: OrchestrationThreadShell
) => ScopedThreadShell = scope
export const scopeThread: (environmentId: EnvironmentId, thread: OrchestrationThread) => ScopedThread = scope

/**
 * The same record of the same computer always gives the same object, for as long as the record lives: a list whose
 * records did not change holds what it held before.
 */
export const scopeOnce = <A extends object, B>(
  makeScoped: (environmentId: EnvironmentId, record: A) => B
): ((environmentId: EnvironmentId, record: A) => B) => {
  const known = new WeakMap<A, Map<EnvironmentId, B>>()
  return (environmentId, record) => {
    let byEnvironment = known.get(record)
    if (byEnvironment === undefined) known.set(record, (byEnvironment = new Map()))
    let scoped = byEnvironment.get(environmentId)
    if (scoped === undefined) byEnvironment.set(environmentId, (scoped = makeScoped(environmentId, record)))
    return scoped
  }
}
