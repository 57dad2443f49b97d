import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect, useRef, useState } from "react"
import { showAlert } from "../../../platform/screen/alerts"
import { userFacingErrorText } from "../../../theme/text/errorTexts"
import { contractPages, sendContractPages } from "../service/contractPages"

export interface UploadProgress {
  readonly index: number
  readonly count: number
  /** Of the whole upload. */
  readonly fraction: number
  readonly startedAt: number
}

/** Sends the contract's pages, to the computer that is named when it begins. Leaving the screen ends it. */
export const useContractUpload = (
  onSent: (environmentId: EnvironmentId, attachmentIds: ReadonlyArray<string>) => void
) => {
  const running = useRef<AbortController | null>(null)
  const [progress, setProgress] = useState<UploadProgress | null>(null)
  useEffect(() => () => running.current?.abort(), [])

  const send = async (environmentId: EnvironmentId): Promise<void> => {
    const count = contractPages().length
    if (count === 0 || running.current !== null) return
    const own = (running.current = new AbortController())
    const { signal } = own
    const startedAt = Date.now()
    await sendContractPages({
      environmentId,
      signal,
      onProgress: (index, done) => {
        if (!signal.aborted) setProgress({ index, count, fraction: (index + done) / count, startedAt })
      }
    })
      .then((ids) => {
        if (!signal.aborted) onSent(environmentId, ids)
      })
      .catch((error: unknown) => {
        if (signal.aborted) return
        showAlert("上传失败", userFacingErrorText(error, "上传失败，请稍后重试"))
      })
    if (running.current === own) {
      running.current = null
      setProgress(null)
    }
  }
  const cancel = () => {
    running.current?.abort()
    // The computer may take a while to answer what it was sent: who begins again does not wait for that.
    running.current = null
    setProgress(null)
  }
  return { progress, send, cancel }
}
