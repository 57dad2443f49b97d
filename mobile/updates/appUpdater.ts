import { makeListeners } from "@quarnix/shared/listeners"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import type { AppState } from "../platform/device/appState"
import type { AppUpdates } from "../platform/device/appUpdates"
import { userFacingErrorText } from "../theme/text/errorTexts"
import {
  afterCheckState,
  type AppUpdateCheckState,
  type AppUpdateState,
  NO_APP_UPDATE,
  shouldRecheckAppUpdateOnForeground
} from "./appUpdateState"

/** Told how a check for an update goes on. */
interface AppUpdateWatcher {
  readonly onStateChange?: (state: AppUpdateCheckState) => void
  /** Gets one sentence for the user. */
  readonly onFailure?: (text: string) => void
}

interface AppUpdateCheckOptions extends AppUpdateWatcher {
  /**
   * "immediate" restarts the app as soon as the update is there. Otherwise it is installed once the app is in the
   * background.
   */
  readonly applyMode?: "immediate"
}

interface AppUpdaterOptions {
  readonly client: AppUpdates
  readonly appState: AppState
  /** Rejects while something that was typed is not on the disk. */
  readonly flushPendingWrites: () => Promise<void>
  /** Whether a part of the system lies over the app, such as the camera, from which the user comes back to it. */
  readonly isHandedOver: () => boolean
  readonly now: () => number
  readonly warn: (line: string, error: unknown) => void
}

/** These only say that the build has no updates, which is no failure. */
const NO_FAILURES = ["ERR_NOT_AVAILABLE_IN_DEV_CLIENT", "ERR_UPDATES_DISABLED"]

const isNoFailure = (error: unknown): boolean =>
  typeof error === "object" && error !== null && "code" in error && NO_FAILURES.includes(String(error.code))

/** One check for an update. Later calls join it, and are first told its last state. */
interface RunningCheck {
  readonly watchers: Set<AppUpdateWatcher>
  readonly ended: Promise<void>
  state?: AppUpdateCheckState
  failure?: string
}

/**
 * Looks for updates, downloads them, and starts the app anew when nothing is lost by it: at once when the user says so,
 * otherwise when the app has gone to the background.
 */
export const createAppUpdater = ({
  appState,
  client,
  flushPendingWrites,
  isHandedOver,
  now,
  warn
}: AppUpdaterOptions) => {
  let state = NO_APP_UPDATE
  const { subscribe, tell } = makeListeners()
  let runningCheck: RunningCheck | null = null
  /** A downloaded update is to be installed once the app is in the background. */
  let isWaiting = false
  let isInstalling = false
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
    warn(`[app-update] ${fallback}`, safeErrorLogAttributes(error))
    watcher.onFailure?.(userFacingErrorText(error, fallback))
  }

  /** Returns only if it failed. The same update is not installed unasked again. */
  const restart = async (watcher: AppUpdateWatcher) => {
    try {
      await client.restart()
    } catch (error) {
      isWaiting = false
      fail(watcher, error, "已下载，但无法重启应用。")
    }
  }

  const installInBackground = async (): Promise<void> => {
    if (!isWaiting || isInstalling) return
    isInstalling = true
    try {
      await flushPendingWrites()
      // Saving took its time: the user may be back.
      if (appState.current() === "background" && !isHandedOver()) await restart({})
    } catch (error) {
      fail({}, error, "无法保存待处理状态。")
    }
    isInstalling = false
  }

  const installLater = () => {
    if (isWaiting) return
    isWaiting = true
    change(afterCheckState(state, "ready"))
    if (appState.current() === "background") void installInBackground()
  }

  const installNow = async (watcher: AppUpdateWatcher) => {
    if (isInstalling) return
    isInstalling = true
    report(watcher, "restarting")
    try {
      await flushPendingWrites()
    } catch (error) {
      // A restart would lose what was typed.
      fail(watcher, error, "无法保存待处理状态。")
      isInstalling = false
      change(NO_APP_UPDATE)
      report(watcher, "ready")
      installLater()
      return
    }
    await restart(watcher)
    report(watcher, "idle")
    isInstalling = false
  }

  const look = async (watcher: AppUpdateWatcher, isImmediate: boolean) => {
    if (isWaiting) return isImmediate ? installNow(watcher) : report(watcher, "ready")
    let step = "无法检查更新。"
    let found: Awaited<ReturnType<AppUpdates["download"]>>
    try {
      report(watcher, "checking")
      if (!(await client.check())) return report(watcher, "current")
      step = "无法下载更新。"
      report(watcher, "downloading")
      found = await client.download()
      if (found === null) return report(watcher, "current")
    } catch (error) {
      fail(watcher, error, step)
      return report(watcher, "idle")
    }
    // The running version has been withdrawn and may do harm, so it is replaced without waiting for the background.
    if (isImmediate || (found === "way-back" && !isHandedOver())) return installNow(watcher)
    report(watcher, "ready")
    installLater()
  }

  const join = async (running: RunningCheck, { applyMode, ...watcher }: AppUpdateCheckOptions) => {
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
    const own: RunningCheck = {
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
     * Checks now, and whenever the app comes back after a long time. From now on, a downloaded update is installed once
     * the app is in the background.
     */
    start: () => {
      if (isStarted || !client.isEnabled) return
      isStarted = true
      let awaySince: number | null = null
      appState.subscribe((next) => {
        if (next === "background") {
          awaySince = now()
          void installInBackground()
        }
        if (next !== "active") return
        const isDue = !isWaiting && shouldRecheckAppUpdateOnForeground(awaySince, now())
        awaySince = null
        if (isDue) void check()
      })
      // The system's part may have downloaded one by itself, also before this start.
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
