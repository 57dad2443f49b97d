import { useEffect, useRef, useState } from "react"
import { nextMoment } from "../../connection/moments"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { useLasting } from "../../theme/time/useLasting"
import { type AsOf, PATIENCE_MS } from "../asOf"
import { ensureLocalCaseFile, type LocalCaseFile } from "../cache/caseFileCache"
import { whyUnread } from "../cache/caseFileErrors"
import { caseFileCacheKey, type CaseFileRef } from "../cache/caseFilePlace"
import { veskoraCaseFileRpc } from "../cache/veskoraCaseFileRpc"
import { useOpenPaper } from "../papers/openPapers"
import { keptFile } from "../papers/paperInHand"
import { textVersion } from "../papers/textVersion"

export type CaseFileDownloadState =
  | { readonly status: "idle" }
  /** `file` is the phone's copy from before, which is shown meanwhile. */
  | {
      readonly status: "downloading"
      readonly received: number
      readonly total: number
      readonly file: LocalCaseFile | null
    }
  /** `asOf` is set if this is the phone's own copy, because nothing newer came. */
  | { readonly status: "ready"; readonly file: LocalCaseFile; readonly asOf?: AsOf | undefined }
  | { readonly status: "failed"; readonly error: string }

const IDLE: CaseFileDownloadState = { status: "idle" }

export const shownFile = (download: CaseFileDownloadState): LocalCaseFile | null =>
  "file" in download ? download.file : null

const asOfCopy = ({ offlineCopy }: LocalCaseFile, why: string | null = null): AsOf | undefined =>
  offlineCopy && { savedAt: offlineCopy.savedAt, why }

interface WantedFile extends CaseFileRef {
  readonly name: string
  readonly size: number | undefined
  /** How many bytes are asked for at a time. Null for a computer that hands out no files. */
  readonly chunkBytes: number | null
  /** Reads the file's text again, if the screen shows it as text: `readAgain` in `useCaseText.ts`. */
  readonly readText?: ((after?: number) => Promise<string | null>) | undefined
}

/** The download of one file in one format. Another file or format starts over. */
export const useCaseFileDownload = (wanted: WantedFile) => {
  const key = caseFileCacheKey(wanted)
  useOpenPaper(wanted)
  const [known, setKnown] = useState<{
    readonly key: string
    readonly download: CaseFileDownloadState
  } | null>(null)
  const running = useRef<{
    readonly key: string
    readonly stop: AbortController
    readonly file: Promise<LocalCaseFile>
  } | null>(null)
  const download = known?.key === key ? known.download : IDLE
  const show = (next: CaseFileDownloadState) => setKnown({ key, download: next })
  const shown = shownFile(download)
  const isLate = useLasting(shown?.offlineCopy !== undefined, PATIENCE_MS)
  const settled = download.status === "ready" ? download.asOf : undefined
  useEffect(
    () => () => {
      if (running.current?.key !== key) return
      running.current.stop.abort()
      running.current = null
    },
    [key]
  )

  /**
   * Asks its computer each time: an unchanged file costs one piece. Until the newest is there, the phone's own copy is shown.
   */
  const fetchFile = (): Promise<LocalCaseFile> => {
    if (running.current !== null) return running.current.file
    const { chunkBytes, environmentId, exportFormat, readText, size } = wanted
    if (chunkBytes === null) return Promise.reject(new Error("电脑端 1.5.3 起可在手机上预览和保存"))
    const stop = new AbortController()
    const { signal } = stop
    const showIfWanted = (next: CaseFileDownloadState) => !signal.aborted && show(next)
    const bring = async () => {
      const before = shown ?? (await keptFile(wanted))
      const showProgress = (received: number, total: number) =>
        showIfWanted({ status: "downloading", received, total, file: before })
      if (before === null) showProgress(0, exportFormat === undefined ? (size ?? 0) : 0)
      else showIfWanted({ status: "ready", file: before })
      const textNow = async (after?: number) => {
        const contents = (await readText?.(after)) ?? null
        return contents === null ? undefined : textVersion(contents)
      }
      // The text is asked for first, but the file does not wait for it: on a slow network, that would take as long again.
      const reading = textNow().then((text) => ({ text, readAt: nextMoment() }))
      return ensureLocalCaseFile({
        ...wanted,
        chunkBytes,
        client: veskoraCaseFileRpc(environmentId),
        // The text is read once more when the file has come. If it was changed meanwhile, nobody knows which of the two texts is in the
        // file. With `readAt`, the first answer does not count a second time.
        madeFrom: async () => {
          const { readAt, text: textBefore } = await reading
          if (textBefore === undefined) return undefined
          return textBefore === (await textNow(readAt)) ? textBefore : undefined
        },
        signal,
        onProgress: showProgress
      })
    }
    const file = bring()
    const own = (running.current = { key, stop, file })
    const fallback = exportFormat === undefined ? "没能打开这个文件，请重试" : "没能生成文件，请重试"
    file
      .then(
        (ready) => showIfWanted({ status: "ready", file: ready, asOf: asOfCopy(ready) }),
        async (error: unknown) => {
          const kept = await keptFile(wanted)
          if (kept === null) showIfWanted({ status: "failed", error: userFacingErrorText(error, fallback) })
          else showIfWanted({ status: "ready", file: kept, asOf: asOfCopy(kept, whyUnread(error)) })
        }
      )
      .finally(() => {
        if (running.current === own) running.current = null
      })
    return file
  }
  const cancel = () => {
    running.current?.stop.abort()
    running.current = null
    show(shown === null ? IDLE : { status: "ready", file: shown })
  }
  return {
    key,
    download,
    /** Null while the file is the computer's newest, or may be so in a moment. */
    asOf: settled ?? (isLate && shown !== null ? asOfCopy(shown) : null) ?? null,
    fetchFile,
    /** Starts the download for a press. The screen shows the outcome by itself. */
    start: () => void fetchFile().catch(() => undefined),
    cancel
  }
}
