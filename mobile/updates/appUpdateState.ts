/** The state of an update, as the banner shows it on every screen. */
export interface AppUpdateState {
  readonly phase: "idle" | "downloading" | "ready"
  /** True if the user has closed the banner. The update is still installed after a long absence. */
  readonly isDismissed: boolean
}

/**
 * The state of one check for an update. "current" means that there is none, "idle" that the check has ended without an
 * answer.
 */
export type AppUpdateCheckState = "checking" | "downloading" | "ready" | "restarting" | "current" | "idle"

export const NO_APP_UPDATE: AppUpdateState = { phase: "idle", isDismissed: false }

/**
 * A new check may show the banner again. One that was closed during the download stays closed when the update is ready.
 */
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

/** After this long in the background, it is worth checking again. */
const FOREGROUND_APP_UPDATE_RECHECK_AFTER_MS = 15 * 60_000

export const shouldRecheckAppUpdateOnForeground = (awaySince: number, now: number): boolean =>
  now - awaySince >= FOREGROUND_APP_UPDATE_RECHECK_AFTER_MS
