import { AI_PATHS, DOCUMENT_MIME_TYPES, type DocumentRequest } from "@quarnix/contracts/ai/aiService"
import { accountServiceErrorMessage } from "../../account/accountErrors"
import type { ExportedDocument } from "../../markdown/export/exportComputerDocument"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { OFFERED, sweepOffered } from "../../platform/storage/files/offeredFiles"
import { safeFileName } from "../../platform/storage/files/safeFileName"
import { askAiService, tokenOrSignIn } from "./aiRequest"
import { QuickChatApiError, refusalCodeIn, refusedBecause } from "./quickChatApiError"
import { withinTime } from "./withinTime"

const LIMIT_MS = 60_000

const FAILED = "导出失败，请稍后重试"
const MESSAGES: Readonly<Record<number, string>> = {
  413: "内容太长，无法导出",
  429: "导出太频繁，请稍后再试"
}

const decoded = (value: string): string => {
  try {
    return decodeURIComponent(value)
  } catch {
    return ""
  }
}

/** The file's names in a `content-disposition` header. The form that supports Chinese comes first. */
const namesIn = (header: string): ReadonlyArray<string> => [
  decoded(/filename\*\s*=\s*UTF-8''([^;]*)/i.exec(header)?.[1]?.trim() ?? ""),
  /filename\s*=\s*"?([^";]*)/i.exec(header)?.[1]?.trim() ?? ""
]

export const exportedName = (
  header: string | null,
  { format, title }: Pick<DocumentRequest, "format" | "title">
): string => {
  const name = safeFileName(...namesIn(header ?? ""), title.replace(/[\\/]/g, ""), "梧岚文书")
  return name.toLowerCase().endsWith(`.${format}`) ? name : safeFileName(`${name}.${format}`)
}

/**
 * Whether an answer is a message instead of a document. The service may report an error with a success status, and that must not
 * be shared as a document.
 */
const isPage = ({ headers }: Response): boolean => /json|html/.test(headers.get("content-type") ?? "")

const refusal = async (response: Response, token: string): Promise<QuickChatApiError> => {
  const { status } = response
  const code = refusalCodeIn(await response.text().catch(() => ""))
  // This also covers the codes that end a sign-in, because each of them has a message.
  if (status === 401 || accountServiceErrorMessage(code) !== undefined)
    return refusedBecause({ status, code }, token)
  return new QuickChatApiError(MESSAGES[status] ?? FAILED, { status, code })
}

/** Has the service make a document of an answer, and keeps it on the phone for a day to be shared. */
export const exportQuickDocument = ({
  signal,
  ...wish
}: DocumentRequest & { readonly signal?: AbortSignal | undefined }): Promise<ExportedDocument> =>
  withinTime(
    { limitMs: LIMIT_MS, signal, tooLate: "导出超时，请稍后重试", otherwise: "导出失败，请检查网络后重试" },
    async (ending) => {
      const token = tokenOrSignIn()
      const response = await askAiService(
        { path: AI_PATHS.export, token, body: wish, signal: ending },
        FAILED
      )
      if (!response.ok || isPage(response)) throw await refusal(response, token)
      const bytes = new Uint8Array(await response.arrayBuffer())
      if (bytes.length === 0) throw new QuickChatApiError(FAILED)
      await sweepOffered().catch(() => undefined)
      const name = exportedName(response.headers.get("content-disposition"), wish)
      const path: FilePath = `${OFFERED.quickAnswers}/${Date.now()}-${wish.format}/${name}`
      await files.write(path, bytes)
      return { path, name, mimeType: DOCUMENT_MIME_TYPES[wish.format] }
    }
  )
