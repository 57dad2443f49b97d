import { createThreadEnvironmentAtoms } from "@quarnix/client-runtime/state/threads/threadCommandAtoms"
import { createEnvironmentThreadStateAtoms } from "@quarnix/client-runtime/state/threads/threadStateAtoms"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** What can be asked of a thread. */
export const threadEnvironment = createThreadEnvironmentAtoms(connectionAtomRuntime)

export const environmentThreads = createEnvironmentThreadStateAtoms(connectionAtomRuntime)
