import { useEffect, useRef, useState } from "react"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { showTopToast } from "../../theme/overlays/topToast"
import type { LocalCaseFile } from "../cache/caseFileCache"
import { saveFileToDevice, shareCaseFile } from "./handingOver"

type HandOver = "save" | "share" | "open"

const SAVED_MS = 3000

const FAILURES = {
  save: ["保存失败", "没能保存到手机，请重试"],
  share: ["无法打开文件", "没能打开这个文件，请重试"],
  open: ["无法打开文件", "没能打开这个文件，请重试"]
} as const

interface HandOverOptions {
  /** Another file, or another form of it, ends what is under way. */
  readonly key: string
  readonly fetchFile: () => Promise<LocalCaseFile>
  /** "Word" where the computer makes the file first. */
  readonly madeAs: string | null
}

/** Gives a file to the system, once however often it is pressed. */
export const useHandOver = ({ fetchFile, key, madeAs }: HandOverOptions) => {
  const running = useRef<{ readonly key: string; readonly stop: AbortController } | null>(null)
  const [isRunning, setIsRunning] = useState(false)
  const [savedKey, setSavedKey] = useState<string | null>(null)
  useEffect(
    () => () => {
      if (running.current?.key !== key) return
      running.current.stop.abort()
      running.current = null
      setIsRunning(false)
    },
    [key]
  )
  useEffect(() => {
    if (savedKey === null) return
    const timer = setTimeout(() => setSavedKey(null), SAVED_MS)
    return () => clearTimeout(timer)
  }, [savedKey])

  const run = async (action: HandOver) => {
    if (running.current !== null) return
    const own = (running.current = { key, stop: new AbortController() })
    const { signal } = own.stop
    setIsRunning(true)
    let hasCome = false
    const fetchAndHandOver = async () => {
      const file = await fetchFile()
      hasCome = true
      if (signal.aborted) return
      if (action !== "save") await shareCaseFile(file, signal, action === "open")
      else if ((await saveFileToDevice(file, signal)) === "saved" && !signal.aborted) {
        showTopToast("已保存到「文件」", SAVED_MS)
        setSavedKey(key)
      }
    }
    await fetchAndHandOver().catch((error: unknown) => {
      const isCancelled = signal.aborted || (error instanceof Error && error.name === "AbortError")
      if (isCancelled) return
      console.warn("[case-files] 文件操作失败", action, error instanceof Error ? error.name : typeof error)
      const [title, message] = FAILURES[action]
      if (!hasCome && madeAs !== null) {
        showAlert(`无法生成 ${madeAs}`, userFacingErrorText(error, "没能生成文件，请重试"), [
          { text: "知道了" }
        ])
      } else showAlert(title, hasCome ? message : userFacingErrorText(error, message))
    })
    if (running.current === own) {
      running.current = null
      setIsRunning(false)
    }
  }
  return { isRunning, isSaved: savedKey === key, handOver: (action: HandOver) => void run(action) }
}
