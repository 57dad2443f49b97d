import { useEffect, useRef, useState } from "react"
import { holdRestart } from "../../platform/device/unfinishedWork"

/**
 * Work that ends with its screen, such as fetching a file, one piece at a time: a second press while it is under way does
 * nothing. After `cancel`, when the screen is gone, or once it shows another `subject`, nothing more is heard of it.
 */
export const useScreenWork = (subject?: string) => {
  const running = useRef<{ readonly of: string | undefined; readonly stop: AbortController } | null>(null)
  const [isRunning, setIsRunning] = useState(false)
  useEffect(
    () => () => {
      if (running.current === null || running.current.of !== subject) return
      running.current.stop.abort()
      running.current = null
      setIsRunning(false)
    },
    [subject]
  )
  const cancel = () => {
    running.current?.stop.abort()
    running.current = null
    setIsRunning(false)
  }

  /** `work` heeds its signal. What fails once that was given is no failure. */
  const run = async (
    work: (signal: AbortSignal) => Promise<void>,
    onFailure: (error: unknown) => void
  ): Promise<void> => {
    if (running.current !== null) return
    const own = (running.current = { of: subject, stop: new AbortController() })
    const { signal } = own.stop
    setIsRunning(true)
    const mayRestart = holdRestart("正在传输的文件")
    await work(signal).catch((error: unknown) => {
      if (!signal.aborted) onFailure(error)
    })
    mayRestart()
    if (running.current !== own) return
    running.current = null
    setIsRunning(false)
  }
  return { isRunning, run, cancel }
}
