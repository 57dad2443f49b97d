import * as AtomRegistry from "effect/reactivity/AtomRegistry"

/** All shared state of the app. Lives as long as the process; screens reach it through the registry context. */
export const appAtomRegistry = AtomRegistry.make()
