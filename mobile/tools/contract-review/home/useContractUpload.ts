import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useState } from "react"
import { showAlert } from "../../../platform/screen/alerts"
import { useScreenWork } from "../../../theme/navigation/useScreenWork"
import { userFacingErrorText } from "../../../theme/text/errorTexts"
import { contractPages, sendContractPages, takesContracts } from "../service/contractPages"

export interface UploadProgress {
  readonly environmentId: EnvironmentId
  readonly index: number
  readonly count: number
  /** How much of the whole upload has arrived, from 0 to 1. */
  readonly fraction: number
  readonly startedAt: number
}

/** Sends the contract's pages, to the computer that is named when it begins. Leaving the screen ends it. */
export const useContractUpload = (
  onSent: (environmentId: EnvironmentId, attachmentIds: ReadonlyArray<string>) => void
) => {
  const { cancel, isRunning, run } = useScreenWork("", "goesOn")
  const [progress, setProgress] = useState<UploadProgress | null>(null)

  const send = async (environmentId: EnvironmentId): Promise<void> => {
    const count = contractPages().length
    if (count === 0) return
    if (!takesContracts(environmentId)) {
      return showAlert("无法上传", "这台电脑还不能接收文件，请先把电脑上的梧岚更新到最新版。")
    }
    await run(
      async (signal) => {
        const startedAt = Date.now()
        const ids = await sendContractPages({
          environmentId,
          signal,
          onProgress: (index, done) => {
            if (!signal.aborted)
              setProgress({ environmentId, index, count, fraction: (index + done) / count, startedAt })
          }
        })
        if (!signal.aborted) onSent(environmentId, ids)
      },
      (error) => showAlert("合同上传失败", userFacingErrorText(error, "上传失败，请稍后重试"))
    )
  }
  // After `cancel` the computer may still be answering for a while. The lawyer can begin again without waiting for that.
  return { progress: isRunning ? progress : null, send, cancel }
}
