import { useEffect, useRef, useState } from "react"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { ensureLocalCaseFile, type LocalCaseFile } from "../cache/caseFileCache"
import { isWhole } from "../cache/caseFileManifest"
import { caseFileCacheKey, type CaseFileRef } from "../cache/caseFilePlace"
import { veskoraCaseFileRpc } from "../cache/veskoraCaseFileRpc"

export type CaseFileDownload =
  | { readonly status: "idle" }
  | { readonly status: "downloading"; readonly received: number; readonly total: number }
  | { readonly status: "ready"; readonly file: LocalCaseFile }
  | { readonly status: "failed"; readonly error: string }

const IDLE: CaseFileDownload = { status: "idle" }

interface WantedFile extends CaseFileRef {
  readonly name: string
  readonly size: number | undefined
  /** Null for a computer that hands out no files. */
  readonly chunkBytes: number | null
}

/** The download of one file in one format. Another file or format starts over. */
export const useCaseFileDownload = (wanted: WantedFile) => {
  const key = caseFileCacheKey(wanted)
  const [known, setKnown] = useState<{ readonly key: string; readonly download: CaseFileDownload } | null>(
    null
  )
  const running = useRef<{
    readonly key: string
    readonly stop: AbortController
    readonly file: Promise<LocalCaseFile>
  } | null>(null)
  const download = known?.key === key ? known.download : IDLE
  const show = (next: CaseFileDownload) => setKnown({ key, download: next })
  useEffect(
    () => () => {
      if (running.current?.key !== key) return
      running.current.stop.abort()
      running.current = null
    },
    [key]
  )

  const fetchFile = (): Promise<LocalCaseFile> => {
    if (running.current !== null) return running.current.file
    const { chunkBytes, environmentId, exportFormat, size } = wanted
    if (chunkBytes === null) return Promise.reject(new Error("电脑端 1.5.3 起可在手机上预览和保存"))
    const stop = new AbortController()
    const { signal } = stop
    const bring = async () => {
      if (download.status === "ready") {
        // Clearing the cache deletes the file also while it is shown.
        const { path, totalBytes } = download.file
        if (await isWhole(path, totalBytes)) return download.file
      }
      const showProgress = (received: number, total: number) =>
        !signal.aborted && show({ status: "downloading", received, total })
      showProgress(0, exportFormat === undefined ? (size ?? 0) : 0)
      return ensureLocalCaseFile({
        ...wanted,
        chunkBytes,
        client: veskoraCaseFileRpc(environmentId),
        signal,
        onProgress: showProgress
      })
    }
    const file = bring()
    const own = (running.current = { key, stop, file })
    const fallback = exportFormat === undefined ? "没能打开这个文件，请重试" : "没能生成文件，请重试"
    file
      .then(
        (ready) => !signal.aborted && show({ status: "ready", file: ready }),
        (error: unknown) =>
          !signal.aborted && show({ status: "failed", error: userFacingErrorText(error, fallback) })
      )
      .finally(() => {
        if (running.current === own) running.current = null
      })
    return file
  }
  const cancel = () => {
    running.current?.stop.abort()
    running.current = null
    show(IDLE)
  }
  return {
    key,
    download,
    fetchFile,
    /** For a press whose outcome the screen shows by itself. */
    start: () => void fetchFile().catch(() => undefined),
    cancel
  }
}
