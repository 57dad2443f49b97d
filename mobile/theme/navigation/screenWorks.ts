import { holdRestart } from "../../platform/device/unfinishedWork"

/** Pieces of work that end with their screen, such as downloads, each under the name of the thing that it works on. */
export interface ScreenWorks {
  readonly isRunning: (name: string) => boolean
  readonly subscribe: (onChange: () => void) => () => void
  /**
   * Does nothing while work under this name is running. `work` has to stop at its signal; errors after the signal are not
   * reported.
   */
  readonly run: (
    name: string,
    work: (signal: AbortSignal) => Promise<void>,
    onFailure: (error: unknown) => void
  ) => Promise<void>
  /** Stops the work. `onFailure` is not called for it any more. */
  readonly cancel: (name: string) => void
  /** Stops all work. Returns whether any was running. */
  readonly cancelAll: () => boolean
}

export const makeScreenWorks = (): ScreenWorks => {
  const running = new Map<string, AbortController>()
  const listeners = new Set<() => void>()
  const tell = () => listeners.forEach((onChange) => onChange())
  const cancel = (name: string) => {
    running.get(name)?.abort()
    if (running.delete(name)) tell()
  }
  return {
    isRunning: (name) => running.has(name),
    subscribe: (onChange) => {
      listeners.add(onChange)
      return () => void listeners.delete(onChange)
    },
    run: async (name, work, onFailure) => {
      if (running.has(name)) return
      const own = new AbortController()
      running.set(name, own)
      tell()
      const mayRestart = holdRestart("正在传输的文件")
      await work(own.signal).catch((error: unknown) => {
        if (!own.signal.aborted) onFailure(error)
      })
      mayRestart()
      if (running.get(name) !== own) return
      running.delete(name)
      tell()
    },
    cancel,
    cancelAll: () => {
      const names = [...running.keys()]
      names.forEach(cancel)
      return names.length > 0
    }
  }
}
