import { makeListeners } from "@quarnix/shared/listeners"
import { logFailure } from "@quarnix/shared/logFailure"
import type { AppState } from "../platform/device/appState"
import type { AppUpdates } from "../platform/device/appUpdates"
import { AT_ONCE_MS, LONG_ABSENCE_MS } from "../platform/device/longAbsence"
import { userFacingErrorText } from "../theme/text/errorTexts"
import {
  afterCheckState,
  type AppUpdateCheckState,
  type AppUpdateState,
  NO_APP_UPDATE,
  shouldRecheckAppUpdateOnForeground
} from "./appUpdateState"

/** Hears how a check for an update goes on. */
interface AppUpdateWatcher {
  readonly onStateChange?: (state: AppUpdateCheckState) => void
  /** Gets one sentence for the user. */
  readonly onFailure?: (text: string) => void
}

interface AppUpdateCheckOptions extends AppUpdateWatcher {
  /**
   * "immediate" restarts the app as soon as the update is there. Otherwise it is installed once the user has been away
   * for long.
   */
  readonly applyMode?: "immediate"
}

interface AppUpdaterOptions {
  readonly client: AppUpdates
  readonly appState: AppState
  /** Rejects while something that was typed is not on the disk. */
  readonly saveEverything: () => Promise<void>
  /** Whether a restart would lose something that cannot be saved. */
  readonly isBusy: () => boolean
  /** Asks the user, who wants a restart, whether that may be lost. */
  readonly mayLoseWork: () => Promise<boolean>
  /** Whether it was the app itself that led the user out of it, such as to the camera, and she comes back from there. */
  readonly isHandedOver: () => boolean
  /** Whether a link has brought the user back. After a restart, the app would show its first screen instead. */
  readonly isLinked: () => boolean
  readonly now: () => number
}

/** These only say that the build has no updates, which is no failure. */
const IGNORED_UPDATE_ERROR_CODES = ["ERR_NOT_AVAILABLE_IN_DEV_CLIENT", "ERR_UPDATES_DISABLED"]

const isNoFailure = (error: unknown): boolean =>
  typeof error === "object" &&
  error !== null &&
  "code" in error &&
  IGNORED_UPDATE_ERROR_CODES.includes(String(error.code))

/** One check for an update. Later calls join it, and are first told its last state. */
interface AppUpdateCheckFlight {
  readonly watchers: Set<AppUpdateWatcher>
  readonly ended: Promise<void>
  state?: AppUpdateCheckState
  failure?: string
}

/**
 * Looks for updates, downloads them, and starts the app anew when nothing is lost by it: at once when the user says so,
 * otherwise at the end of a long absence. A phone lets no timer run in the background, so that this is when she opens the
 * app again; a browser does it while she is away.
 */
export const createAppUpdater = ({
  appState,
  client,
  isBusy,
  isHandedOver,
  isLinked,
  mayLoseWork,
  now,
  saveEverything
}: AppUpdaterOptions) => {
  let state = NO_APP_UPDATE
  const { subscribe, tell } = makeListeners()
  let runningCheck: AppUpdateCheckFlight | null = null
  /** True if a downloaded update is to be installed at the next occasion. */
  let isWaiting = false
  let isInstalling = false
  /** Null while the user is here. `isErrand` says that the app itself has led her out, such as to the camera. */
  let absence: { readonly since: number; readonly isErrand: boolean } | null = null
  let isStarted = false

  const change = (next: AppUpdateState) => {
    if (next.phase === state.phase && next.isDismissed === state.isDismissed) return
    state = next
    tell()
  }

  const report = (watcher: AppUpdateWatcher, check: AppUpdateCheckState) => {
    change(afterCheckState(state, check))
    watcher.onStateChange?.(check)
  }

  const fail = (watcher: AppUpdateWatcher, error: unknown, fallback: string) => {
    if (isNoFailure(error)) return
    logFailure(`[app-update] ${fallback}`, error)
    watcher.onFailure?.(userFacingErrorText(error, fallback))
  }

  /** Returns only without a restart. One that has failed is not tried again unasked. */
  const restart = async (watcher: AppUpdateWatcher, isWanted = () => true) => {
    try {
      await client.restart(isWanted)
    } catch (error) {
      isWaiting = false
      fail(watcher, error, "已下载，但无法重启应用。")
    }
  }

  const installAfterAbsence = async (): Promise<void> => {
    const begunAt = now()
    const isLong = absence !== null && !absence.isErrand && begunAt - absence.since >= LONG_ABSENCE_MS
    const isWanted = () =>
      !isBusy() && !isLinked() && (appState.current() === "background" || now() - begunAt < AT_ONCE_MS)
    if (!isWaiting || isInstalling || !isLong || !isWanted()) return
    isInstalling = true
    try {
      await saveEverything()
      if (isWanted()) await restart({}, isWanted)
    } catch (error) {
      fail({}, error, "无法保存待处理状态。")
    }
    isInstalling = false
  }

  const installLater = () => {
    if (isWaiting) return
    isWaiting = true
    change(afterCheckState(state, "ready"))
    void installAfterAbsence()
  }

  const installNow = async (watcher: AppUpdateWatcher) => {
    if (isInstalling) return
    isInstalling = true
    if (isBusy() && !(await mayLoseWork())) {
      isInstalling = false
      report(watcher, "ready")
      return installLater()
    }
    report(watcher, "restarting")
    try {
      await saveEverything()
    } catch (error) {
      // A restart would lose what was typed.
      fail(watcher, error, "无法保存待处理状态。")
      isInstalling = false
      change(NO_APP_UPDATE)
      report(watcher, "ready")
      return installLater()
    }
    await restart(watcher)
    report(watcher, "idle")
    isInstalling = false
  }

  const look = async (watcher: AppUpdateWatcher, isImmediate: boolean) => {
    if (isWaiting) return isImmediate ? installNow(watcher) : report(watcher, "ready")
    let step = "无法检查更新。"
    try {
      report(watcher, "checking")
      if (!(await client.check())) return report(watcher, "current")
      step = "无法下载更新。"
      report(watcher, "downloading")
      if (!(await client.download())) return report(watcher, "current")
    } catch (error) {
      fail(watcher, error, step)
      return report(watcher, "idle")
    }
    if (isImmediate) return installNow(watcher)
    report(watcher, "ready")
    installLater()
  }

  const join = async (running: AppUpdateCheckFlight, { applyMode, ...watcher }: AppUpdateCheckOptions) => {
    running.watchers.add(watcher)
    if (running.failure !== undefined) watcher.onFailure?.(running.failure)
    if (running.state !== undefined) watcher.onStateChange?.(running.state)
    await running.ended
    running.watchers.delete(watcher)
    if (applyMode === "immediate" && isWaiting) await installNow(watcher)
  }

  const check = async (options: AppUpdateCheckOptions = {}): Promise<void> => {
    if (!client.isEnabled) return
    if (runningCheck !== null) return join(runningCheck, options)
    let end = () => {}
    const own: AppUpdateCheckFlight = {
      watchers: new Set([options]),
      ended: new Promise((resolve) => void (end = resolve))
    }
    runningCheck = own
    await look(
      {
        onStateChange: (next) => {
          own.state = next
          for (const watcher of own.watchers) watcher.onStateChange?.(next)
        },
        onFailure: (text) => {
          own.failure = text
          for (const watcher of own.watchers) watcher.onFailure?.(text)
        }
      },
      options.applyMode === "immediate"
    )
    runningCheck = null
    end()
  }

  return {
    current: (): AppUpdateState => state,
    subscribe,

    /** Never rejects. */
    check,

    /** Starts the app anew with the downloaded update, unless something that was typed cannot be saved. */
    restartNow: async (watcher: AppUpdateWatcher = {}): Promise<void> => {
      if (client.isEnabled) await installNow(watcher)
    },

    dismiss: () => change({ ...state, isDismissed: true }),

    /**
     * Checks now, and whenever the user comes back after a while. From now on, a downloaded update is installed once she
     * has been away for long.
     */
    start: () => {
      if (isStarted || !client.isEnabled) return
      isStarted = true
      let timer: ReturnType<typeof setTimeout> | undefined
      appState.subscribe((next) => {
        if (next === "background" && absence === null) {
          absence = { since: now(), isErrand: isHandedOver() }
          timer = setTimeout(() => void installAfterAbsence(), LONG_ABSENCE_MS)
        }
        if (next !== "active" || absence === null) return
        void installAfterAbsence()
        const isDue = !isWaiting && shouldRecheckAppUpdateOnForeground(absence.since, now())
        absence = null
        clearTimeout(timer)
        if (isDue) void check()
      })
      // The system may have downloaded an update by itself, also before this start.
      let wasPending = false
      const followClient = () => {
        const { isPending } = client.activity()
        if (isPending && !wasPending) installLater()
        wasPending = isPending
      }
      client.subscribe(followClient)
      followClient()
      void check()
    }
  }
}
