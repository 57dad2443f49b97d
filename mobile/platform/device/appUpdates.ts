import * as Updates from "expo-updates"

/** What the system's part does with updates right now. The same object for as long as nothing changes. */
export interface UpdateActivity {
  readonly isDownloading: boolean
  /** True while a downloaded update waits for the app to start anew. */
  readonly isPending: boolean
  /** How much has been downloaded, from 0 to 1. Null while that is unknown. */
  readonly progress: number | null
}

/** Where newer versions of the app's own code come from, without a store. */
export interface AppUpdates {
  /** False in builds without updates. Nothing else may be called then. */
  readonly isEnabled: boolean
  /** The running version. The id is empty where it is unknown. */
  readonly running: {
    readonly id: string
    readonly createdAt: Date | null
    /** True for the version that came with the installation. */
    readonly isEmbedded: boolean
  }
  /** True if there is something to download, or an order to go back to the installed version. */
  readonly check: () => Promise<boolean>
  /** True if the next start brings another version. */
  readonly download: () => Promise<boolean>
  /**
   * Starts the app anew, at the same place where the platform can. Before that, a browser asks the server for the page: if
   * `isWanted` is false by then, this resolves and the app goes on.
   */
  readonly restart: (isWanted: () => boolean) => Promise<void>
  readonly activity: () => UpdateActivity
  /** Calls the listener after every change of the activity, until the returned function is called. */
  readonly subscribe: (listener: () => void) => () => void
}

const activityOf = (context: typeof Updates.latestContext): UpdateActivity => ({
  isDownloading: context.isDownloading,
  isPending: context.isUpdatePending,
  progress: context.isDownloading ? context.downloadProgress : null
})

let context = Updates.latestContext
let activity = activityOf(context)

const forever = new Promise<never>(() => {})

export const appUpdates: AppUpdates = {
  isEnabled: Updates.isEnabled,
  running: {
    id: Updates.updateId ?? "",
    createdAt: Updates.createdAt,
    isEmbedded: Updates.isEmbeddedLaunch
  },
  check: async () => {
    const { isAvailable, isRollBackToEmbedded } = await Updates.checkForUpdateAsync()
    return isAvailable || isRollBackToEmbedded
  },
  download: async () => {
    const { isNew, isRollBackToEmbedded } = await Updates.fetchUpdateAsync()
    return isNew || isRollBackToEmbedded
  },
  restart: async () => {
    await Updates.reloadAsync()
    return forever
  },
  activity: () => {
    if (context !== Updates.latestContext) {
      context = Updates.latestContext
      activity = activityOf(context)
    }
    return activity
  },
  subscribe: (listener) => {
    const subscription = Updates.addUpdatesStateChangeListener(listener)
    return () => subscription.remove()
  }
}
