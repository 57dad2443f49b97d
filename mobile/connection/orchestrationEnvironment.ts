import { createOrchestrationEnvironmentAtoms } from "@quarnix/client-runtime/state/orchestrationQueries"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** Searches, archives and changes of conversations, asked of a computer when a screen needs them. */
export const orchestrationEnvironment = createOrchestrationEnvironmentAtoms(connectionAtomRuntime)
