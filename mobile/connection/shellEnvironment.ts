import { createShellEnvironmentAtoms } from "@quarnix/client-runtime/state/shell/shellEnvironmentAtoms"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

export const shellEnvironment = createShellEnvironmentAtoms(connectionAtomRuntime)
