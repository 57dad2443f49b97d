import { logFailure } from "@quarnix/shared/logFailure"
import { useEffect, useState } from "react"
import { showAlert } from "../../platform/screen/alerts"
import { useScreenWork } from "../../theme/navigation/useScreenWork"
import { showTopToast } from "../../theme/overlays/topToast"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { chooseCaseFile, type LocalCaseFile } from "../cache/caseFileCache"
import type { CaseFileRef } from "../cache/caseFilePlace"
import { saveFileToDevice, shareCaseFile } from "./handingOver"
import { newestOrKept } from "./newestOrKept"
import { changeSince, type ReadVersion } from "./readVersion"
import { useReadVersion } from "./useReadVersion"

type HandOver = "save" | "share" | "open"

const TOLD_MS = 3000

const FAILURES = {
  save: ["保存失败", "没能保存到手机，请重试"],
  share: ["无法打开文件", "没能打开这个文件，请重试"],
  open: ["无法打开文件", "没能打开这个文件，请重试"]
} as const

const UNREAD = {
  changed: ["这份在电脑上改过了", "和你刚才看的不是同一版。"],
  "perhaps changed": ["这份可能在电脑上改过", "还不能确定和你刚才看的是同一版。"]
} as const

/** Asks whether to give away a version that the lawyer has not read. A changed text or picture is on the page by then. */
const isMeantUnread = (
  action: "save" | "share",
  [title, message]: (typeof UNREAD)[keyof typeof UNREAD]
): Promise<boolean> =>
  new Promise((resolve) =>
    showAlert(title, message, [
      { text: "先看看", style: "cancel", onPress: () => resolve(false) },
      { text: action === "save" ? "仍然保存" : "仍然分享", onPress: () => resolve(true) }
    ])
  )

interface HandOverOptions {
  /** Identifies the file and its format. A new key ends what is under way. */
  readonly key: string
  readonly file: CaseFileRef
  /** What the page shows of the paper. Null if that has to be opened in another app. */
  readonly shown: ReadVersion | null
  /** Tells the file's case from others of the same name: its computer or folder. Null if there are no others. */
  readonly computer: string | null
  readonly fetchFile: () => Promise<LocalCaseFile>
  /** Cancels `fetchFile`. */
  readonly cancel: () => void
  /** "Word" or "PDF" if the computer has to make the file first. Null for a file that is handed out as it is. */
  readonly madeAs: string | null
}

/** Opens, shares or saves a file by way of the system. Another press while that is under way does nothing. */
export const useHandOver = (options: HandOverOptions) => {
  const { cancel, computer, fetchFile, file: ref, key, madeAs, shown } = options
  // When the screen is left, the file still comes, but is not handed over.
  const { isRunning, run } = useScreenWork(key)
  const [savedKey, setSavedKey] = useState<string | null>(null)
  useEffect(() => {
    if (savedKey === null) return
    const timer = setTimeout(() => setSavedKey(null), TOLD_MS)
    return () => clearTimeout(timer)
  }, [savedKey])

  const { noteOut, noteTold, readVersion } = useReadVersion(key, shown)

  const handOver = async (action: HandOver) => {
    let hasCome = false
    // Taken at the press: a newer version takes its place on the page as soon as it comes.
    const read = readVersion()
    await run(
      async (signal) => {
        const file = await newestOrKept({
          file: ref,
          newest: fetchFile(),
          action,
          madeAs,
          stop: cancel,
          signal
        })
        hasCome = true
        if (signal.aborted || file === null) return
        // No app opens an empty file, and the page already says that it is empty.
        if (action === "open" && file.totalBytes === 0) return
        // For the phone's own copy, she has already been asked.
        const isAsked = file.offlineCopy !== undefined
        const change = read === null || isAsked ? null : await changeSince(read, file)
        if (action !== "open" && change !== null) {
          const isMeant = await isMeantUnread(action, UNREAD[change])
          noteTold()
          if (!isMeant || signal.aborted) return
        }
        noteOut(file)
        if (action === "share" && computer !== null) showTopToast(`分享的是${computer}那份`, TOLD_MS)
        if (action !== "save") await shareCaseFile(file, signal, action === "open")
        else if ((await saveFileToDevice(file, signal)) === "saved") {
          // The file counts as saved even if that cannot be noted.
          await chooseCaseFile(ref).catch(() => undefined)
          if (signal.aborted) return
          showTopToast(`已保存到「文件」${computer === null ? "" : `，来自${computer}`}`, TOLD_MS)
          setSavedKey(key)
        }
      },
      (error) => {
        if (error instanceof Error && error.name === "AbortError") return
        logFailure(`[case-files] 文件操作失败：${action}`, error)
        const [title, message] = FAILURES[action]
        if (hasCome && action === "save") {
          showAlert(title, userFacingErrorText(error, "这个文件夹存不进去，请换一个文件夹。"), [
            { text: "取消", style: "cancel" },
            { text: "重试", onPress: () => void handOver(action) }
          ])
        } else if (hasCome) {
          // The other app gets a copy, for which there may be no room.
          showAlert(title, userFacingErrorText(error instanceof Error && error.cause, message))
        }
        // The page itself says why there is nothing to open.
        else if (action === "open") return
        else if (madeAs === null) showAlert(title, userFacingErrorText(error, message))
        else showAlert(`无法生成 ${madeAs}`, userFacingErrorText(error, "没能生成文件，请重试"))
      }
    )
  }
  return { isRunning, isSaved: savedKey === key, handOver: (action: HandOver) => void handOver(action) }
}
