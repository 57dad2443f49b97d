import { View } from "react-native"
import { NO_NETWORK } from "../../connection/away"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { EmptyScreen, WaitingScreen } from "../../theme/views/EmptyState"
import { PaperReader } from "./PaperReader"
import { PlainTextPreview } from "./PlainTextPreview"
import { LegacyDesktopHint } from "./TextNotes"
import type { CaseText } from "./useCaseText"
import type { DocReader } from "./useDocReader"

interface TextFileBodyProps {
  readonly read: CaseText
  /** Null for a file that is no pleading. */
  readonly reader: DocReader | null
  readonly bottomInset: number
  /** True if the computer shows texts, but hands out no files. */
  readonly isLegacy: boolean
}

export function TextFileBody({ bottomInset, isLegacy, read, reader }: TextFileBodyProps) {
  const { failure, isBinary, isWaiting, readAgain, text } = read
  const isPhoneOffline = useIsPhoneOffline()
  if (text !== null && reader !== null) {
    return (
      <PaperReader reader={reader} isCutShort={text.truncated}>
        {isLegacy && <LegacyDesktopHint />}
      </PaperReader>
    )
  }
  if (text !== null && !isBinary) {
    return <PlainTextPreview text={text} bottomInset={bottomInset} isLegacy={isLegacy} />
  }
  return (
    <View className="min-h-0 flex-1" style={{ paddingBottom: bottomInset }}>
      {isBinary && <EmptyScreen title="无法识别这个文本文件的编码" detail="可以用其他应用打开。" />}
      {isWaiting && <WaitingScreen text="正在读取材料…" />}
      {text === null && !isBinary && !isWaiting && (
        <EmptyScreen
          title="材料无法读取"
          detail={failure ?? (isPhoneOffline ? NO_NETWORK : "请重新连接电脑后重试。")}
          actionLabel="重试"
          onAction={() => void readAgain()}
        />
      )}
      {isLegacy && <LegacyDesktopHint />}
    </View>
  )
}
