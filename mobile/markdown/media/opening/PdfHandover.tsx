import { useEffect, useEffectEvent } from "react"
import { ActivityIndicator, View } from "react-native"
import { download } from "../../../platform/storage/files/download"
import { files } from "../../../platform/storage/files/files"
import { useScreenWork } from "../../../theme/navigation/useScreenWork"
import { AppText } from "../../../theme/text/AppText"
import { userFacingErrorText } from "../../../theme/text/errorTexts"
import type { BringFile } from "../computerFile"
import { shareMediaFile } from "../shareMediaFile"

/** In a PDF, up to this many other bytes may come before "%PDF-". */
const HEAD_BYTES = 1024

/** Downloads a PDF, and fails if it is none: many sites answer with a page for signing in instead. */
const bringPdf =
  (uri: string): BringFile =>
  async (path, signal) => {
    await download(uri, path, signal)
    const head = await files.readBytes(path, { start: 0, end: HEAD_BYTES })
    if (!String.fromCharCode(...(head ?? [])).includes("%PDF-")) throw new Error("这个地址给出的不是 PDF")
    return "application/pdf"
  }

interface PdfHandoverProps {
  readonly name: string
  readonly uri: string
  /** Called once another app shows the PDF. */
  readonly onOpened: () => void
  readonly onError: (reason: string) => void
}

/** Brings a PDF from the net and has another app show it, as this one cannot. */
export function PdfHandover({ name, onError, onOpened, uri }: PdfHandoverProps) {
  const { run } = useScreenWork()
  const handOver = useEffectEvent(() =>
    run(
      async (signal) => {
        await shareMediaFile({ bring: bringPdf(uri), name, mimeType: "", signal, isToBeRead: true })
        if (!signal.aborted) onOpened()
      },
      (error) => onError(userFacingErrorText(error, "没能打开这个文件，请重试"))
    )
  )
  useEffect(() => void handOver(), [])
  return (
    <View className="flex-1 items-center justify-center gap-4">
      <ActivityIndicator color="white" />
      <AppText className="text-base text-white">正在下载…</AppText>
    </View>
  )
}
