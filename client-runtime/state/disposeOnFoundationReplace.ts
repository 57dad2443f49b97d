/** What a bundler gives a module that can be replaced while the app runs. A release has none. */
interface HotReload {
  readonly dispose: (callback: () => void) => void
}

/** For what the whole app has one of: it ends before the module that replaces its own makes another. */
export const disposeOnFoundationReplace = (hot: HotReload | undefined, dispose: () => void): void =>
  hot?.dispose(dispose)
