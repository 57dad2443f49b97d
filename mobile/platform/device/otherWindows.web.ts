import type { StartAlone } from "./otherWindows"
import { saveEverything } from "./savedBeforeEnd"
import { unfinishedWork } from "./unfinishedWork"

/** What the window at work has to know of the app, before it leaves the work to another one. */
export interface AppInWindow {
  readonly start: () => void
  readonly unfinishedWork: () => ReadonlyArray<string>
  readonly saveEverything: () => Promise<void>
}

declare global {
  // From public/windowLock.js.
  var askForWork: () => { readonly taken: Promise<void>; readonly stop: () => void }
  var firstAsked: ReturnType<typeof askForWork>
  /** From oneWindow.ts, which is there before all modules. */
  var startInOneWindow: (app: AppInWindow) => void
}

export const startAlone: StartAlone = (start) =>
  globalThis.startInOneWindow({ start, unfinishedWork, saveEverything })
