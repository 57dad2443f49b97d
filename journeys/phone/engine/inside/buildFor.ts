import type { Build } from "../../system/buildFor.ts"
import { recording } from "./recorded.ts"

/** The app's configuration is a program for Node: what that said then. */
export const buildFor = (): Build => recording.build
