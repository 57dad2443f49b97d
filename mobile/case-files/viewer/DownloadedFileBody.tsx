import { useIsFocused } from "@react-navigation/native"
import { useEffect, useEffectEvent } from "react"
import { caseFilePreviewModeForName } from "../../docket/files/caseFileTypes"
import { formatCaseFileSize } from "../../docket/files/formatCaseFileSize"
import { WaitingScreen } from "../../theme/views/EmptyState"
import { DownloadStatus, FileDetailsCard } from "./FileDetailsCard"
import { WorkspaceFileImagePreview, WorkspaceFileVideoPreview } from "./LocalMedia"
import { shownFile, type useCaseFileDownload } from "./useCaseFileDownload"

/** Larger pictures are downloaded only after a press, because mobile data costs money. */
const MOST_UNASKED_BYTES = 20_000_000

const NO_PREVIEW = "这种文件无法在手机上直接预览，可以用其他应用打开或保存到手机。"

interface DownloadedFileBodyProps {
  readonly name: string
  readonly size: number | undefined
  /** True if the computer hands out files. */
  readonly isOffered: boolean
  /** True if the computer is too old to hand out files. Both are false until it has said what it can do. */
  readonly isLegacy: boolean
  readonly downloading: ReturnType<typeof useCaseFileDownload>
  readonly onOpen: () => void
}

const withSize = (label: string, size: number | undefined) =>
  size === undefined ? label : `${label}（${formatCaseFileSize(size)}）`

/** A file that is not a text is downloaded as a whole, and then shown or opened. */
export function DownloadedFileBody(props: DownloadedFileBodyProps) {
  const { downloading, isLegacy, isOffered, name, onOpen, size } = props
  const { cancel, download, start } = downloading
  const { status } = download
  const mode = caseFilePreviewModeForName(name)
  const isSmall = size === undefined || size <= MOST_UNASKED_BYTES

  const comesUnasked = mode === "image" && isOffered && isSmall
  const begin = useEffectEvent(start)
  // The file is loaded again when the lawyer comes back to it, because it may have changed meanwhile.
  const isSeen = useIsFocused()
  useEffect(() => {
    if (comesUnasked && isSeen) begin()
  }, [comesUnasked, isSeen])

  const card = { name, size }
  if (isLegacy) return <FileDetailsCard {...card} detail="电脑端 1.5.3 起可在手机上预览和保存。" />
  if (!isOffered) return <WaitingScreen />
  const file = shownFile(download)
  if (status === "ready" && file?.totalBytes === 0) {
    const again = { label: "重新读取", onPress: start }
    return <FileDetailsCard {...card} size={0} detail="这个文件是空的，里面没有内容。" action={again} />
  }
  if (file !== null && mode === "image") return <WorkspaceFileImagePreview file={file} />
  if (file !== null && mode === "video") return <WorkspaceFileVideoPreview file={file} />

  const isBusy = status === "downloading" || status === "failed"
  const progress = (onRetry: () => void) => (
    <DownloadStatus download={download} onCancel={cancel} onRetry={onRetry} />
  )
  if (mode === "image" || mode === "video") {
    const label = mode === "image" ? "下载并预览" : "下载并播放"
    const detail = mode === "image" ? "文件较大，请确认后再下载。" : "下载完成后会在此播放视频。"
    return (
      <FileDetailsCard
        {...card}
        detail={mode === "image" && (isSmall || isBusy) ? undefined : detail}
        action={isBusy ? null : { label: withSize(label, size), onPress: start }}
      >
        {progress(start)}
      </FileDetailsCard>
    )
  }
  if (mode === "presentFile") {
    return (
      <FileDetailsCard
        {...card}
        detail={status === "ready" ? "文件已下载，可以预览。" : "点「预览」在手机上查看。"}
        action={isBusy ? null : { label: "预览", onPress: onOpen }}
      >
        {progress(onOpen)}
      </FileDetailsCard>
    )
  }
  return (
    <FileDetailsCard {...card} detail={NO_PREVIEW}>
      {progress(start)}
    </FileDetailsCard>
  )
}
