import type { StartAlone } from "./otherWindows"
import { saveEverything } from "./savedBeforeEnd"
import { unfinishedWork } from "./unfinishedWork"

/** What oneWindow.ts needs of the app: to start it here, and to save its work before another window takes over. */
export interface AppInWindow {
  readonly start: () => void
  readonly unfinishedWork: () => ReadonlyArray<string>
  readonly saveEverything: () => Promise<void>
}

declare global {
  // Defined in public/windowLock.js.
  var askForWork: () => { readonly taken: Promise<void>; readonly stop: () => void }
  var firstAsked: ReturnType<typeof askForWork>
  /** Defined in oneWindow.ts, which runs before all modules. */
  var startInOneWindow: (app: AppInWindow) => void
}

export const startAlone: StartAlone = (start) =>
  globalThis.startInOneWindow({ start, unfinishedWork, saveEverything })
