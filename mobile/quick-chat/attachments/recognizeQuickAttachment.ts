import { AI_PATHS } from "@quarnix/contracts/ai/aiService"
import { ACCOUNT_SERVICE_ORIGIN } from "../../account/accountClient"
import { upload } from "../../platform/storage/files/upload"
import { tokenOrSignIn } from "../service/aiRequest"
import { QuickChatApiError, refusalCodeIn, refusedBecause } from "../service/quickChatApiError"
import { withinTime } from "../service/withinTime"
import { textFromOcrResponse } from "./ocrText"
import { isOfRecognisedKind, QUICK_ATTACHMENT_MAX_BYTES, type QuickAttachment } from "./quickAttachment"

const QUICK_OCR_TIMEOUT_MS = 120_000

export const RECOGNITION_FAILED = "识别失败，点重试"

/**
 * For a file that was picked for a question to a computer, and stayed with the question when the lawyer moved it to the phone.
 */
const OTHER_KIND = new QuickChatApiError("文字识别不接收这种文件", { status: 415 })
const TOO_LARGE = new QuickChatApiError("文件太大，最多 20 MB", { status: 413 })
const NO_CREDIT = new QuickChatApiError("额度不足，识别不可用", { status: 402 })

/** Has the service read what stands in a file. Empty where that is nothing. */
export const recognizeQuickAttachment = async (
  { mimeType, name, path, size }: Pick<QuickAttachment, "mimeType" | "name" | "path" | "size">,
  signal?: AbortSignal
): Promise<string> => {
  if (!isOfRecognisedKind(name)) throw OTHER_KIND
  if (size > QUICK_ATTACHMENT_MAX_BYTES) throw TOO_LARGE
  return withinTime(
    {
      limitMs: QUICK_OCR_TIMEOUT_MS,
      signal,
      tooLate: "识别超时，点重试",
      otherwise: RECOGNITION_FAILED
    },
    async (ending) => {
      const token = tokenOrSignIn()
      const { body, status } = await upload(ACCOUNT_SERVICE_ORIGIN + AI_PATHS.recognition, path, {
        field: "file",
        mimeType,
        headers: { authorization: `Bearer ${token}` },
        signal: ending
      })
      if (status === 402) throw NO_CREDIT
      if (status === 413) throw TOO_LARGE
      if (status < 200 || status >= 300) throw refusedBecause({ status, code: refusalCodeIn(body) }, token)
      const text = textFromOcrResponse(JSON.parse(body))
      // A refusal may come with the status of a success. The file must not count as empty.
      const code = refusalCodeIn(body)
      if (text === "" && code !== undefined) throw refusedBecause({ code }, token)
      return text
    }
  )
}
