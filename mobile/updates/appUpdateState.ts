/** What the app shows of an update, wherever the user is. */
export interface AppUpdateState {
  readonly phase: "idle" | "downloading" | "ready"
  /** The user has put it aside. It is still installed when the app rests. */
  readonly isDismissed: boolean
}

/** How far one look for an update has come. "current": there is none. "idle": it ended without an answer. */
export type AppUpdateCheckState = "checking" | "downloading" | "ready" | "restarting" | "current" | "idle"

export const NO_APP_UPDATE: AppUpdateState = { phase: "idle", isDismissed: false }

/** A new look asks for attention again; what was put aside while it came stays aside when it is there. */
export const afterCheckState = (state: AppUpdateState, check: AppUpdateCheckState): AppUpdateState => {
  const { isDismissed, phase } = state
  switch (check) {
    case "checking":
      return NO_APP_UPDATE
    case "downloading":
      return { phase: "downloading", isDismissed: phase === "downloading" && isDismissed }
    case "ready":
      return { phase: "ready", isDismissed: phase !== "idle" && isDismissed }
    case "restarting":
      return { phase: "idle", isDismissed: true }
    case "current":
    case "idle":
      return { phase: "idle", isDismissed }
  }
}

/** Long enough away that there may be something new. */
const FOREGROUND_APP_UPDATE_RECHECK_AFTER_MS = 15 * 60_000

export const shouldRecheckAppUpdateOnForeground = (awaySince: number | null, now: number): boolean =>
  awaySince !== null && now - awaySince >= FOREGROUND_APP_UPDATE_RECHECK_AFTER_MS
