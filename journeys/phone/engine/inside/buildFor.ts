import type { Build } from "../../system/buildFor.ts"
import { recording } from "./recorded.ts"

/** Only Node can run the app's configuration, so this is the one that was recorded. */
export const buildFor = (): Build => recording.build
