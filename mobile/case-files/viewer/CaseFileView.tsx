import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useIsFocused, useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { beginQuestion } from "../../composer/beginQuestion"
import type { NamedProject } from "../../connection/caseNames"
import { useReachability } from "../../connection/computers/reachability"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import {
  caseFileKindForName,
  caseFilePreviewModeForName,
  caseFilePreviewTitle,
  caseFileTypeLabel
} from "../../docket/files/caseFileTypes"
import type { ExportFormat } from "../../markdown/export/exportFormats"
import { showAlert } from "../../platform/screen/alerts"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import { AppText } from "../../theme/text/AppText"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { AsOfNote } from "../AsOfNote"
import { paperPageColor } from "../paper/sheet/paperLook"
import { usePaperBlocks } from "../paper/usePaperBlocks"
import { DocReaderBar, useDocReaderBarInset } from "./DocReaderBar"
import { DownloadedFileBody } from "./DownloadedFileBody"
import { TextFileBody } from "./TextFileBody"
import { type CaseFileDownloadState, shownFile, useCaseFileDownload } from "./useCaseFileDownload"
import { useCaseText } from "./useCaseText"
import { useDocReader } from "./useDocReader"
import { useHandOver } from "./useHandOver"

const FORMATS = [
  { format: "docx", label: "Word" },
  { format: "pdf", label: "PDF" }
] as const satisfies ReadonlyArray<{ readonly format: ExportFormat; readonly label: string }>

interface CaseFileViewProps {
  readonly environmentId: EnvironmentId
  /** Null for a paper whose case the phone does not know any more. */
  readonly project: NamedProject | null
  /** The folder of its case. Undefined if an earlier version has saved the paper without it. */
  readonly cwd: string | undefined
  readonly fullPath: string
  readonly name: string
  readonly size: number | undefined
  readonly version: string | null
  readonly onBack: () => void
}

const busyText = (
  download: CaseFileDownloadState,
  madeAs: string | null,
  isRunning: boolean
): string | null => {
  if (download.status !== "downloading") return isRunning ? "正在准备…" : null
  if (madeAs !== null) return `正在生成 ${madeAs}…`
  const { received, total } = download
  return `正在下载 ${total > 0 ? Math.min(100, Math.round((received / total) * 100)) : 0}%`
}

function BusyPill({ bottom, text }: { readonly bottom: number; readonly text: string }) {
  return (
    <View pointerEvents="none" className="absolute inset-x-0 items-center" style={{ bottom: bottom + 2 }}>
      <GlassSurface className="h-8 justify-center px-3.5" style={{ borderRadius: 16 }}>
        <AppText accessibilityLiveRegion="polite" className="text-xs">
          {text}
        </AppText>
      </GlassSurface>
    </View>
  )
}

/** The format in which the computer hands out a pleading, which is written in plain text: Word or PDF. */
const useExportFormat = (made: ReadonlyArray<string> = []) => {
  const [wanted, choose] = useState<ExportFormat>("docx")
  const offered = FORMATS.filter(({ format }) => made.includes(format))
  const chosen = offered.find(({ format }) => format === wanted) ?? offered[0]
  return { chosen, other: offered.find(({ format }) => format !== chosen?.format), choose }
}

/** For a computer that is away. Nothing is downloaded from it, so the size of a piece does not matter. */
const ANY_PIECE = { chunkBytes: 65_536 }

/** How the computer hands out files. If it is away and has not said so, all formats are offered: the phone may have copies. */
const useHandingOut = (environmentId: EnvironmentId) => {
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  const isUnknown = useReachability(environmentId) === "away" && capabilities === undefined
  const transfer = isUnknown ? ANY_PIECE : capabilities?.veskoraCaseFileTransfer
  const formats = isUnknown
    ? FORMATS.map(({ format }) => format)
    : capabilities?.veskoraDocumentExport?.formats
  return { isLegacy: capabilities !== undefined && transfer === undefined, transfer, formats }
}

/** One file of a case: shown as far as this app can, and given to others. */
export function CaseFileView(props: CaseFileViewProps) {
  const { cwd, environmentId, fullPath, name, onBack, project, size, version } = props
  const navigation = useNavigation()
  const { themeAppearance } = useAppearancePreferences()
  const isFocused = useIsFocused()
  const barInset = useDocReaderBarInset()
  const pageColor = paperPageColor(themeAppearance === "dark")
  const { formats, isLegacy, transfer } = useHandingOut(environmentId)
  const kind = caseFileKindForName(name)
  const title = caseFilePreviewTitle(name)

  const { choose, chosen, other } = useExportFormat(
    kind === "markdown" && transfer !== undefined ? formats : undefined
  )
  const madeAs = chosen?.label ?? null

  const isText = cwd !== undefined && (kind === "text" || kind === "markdown")
  const read = useCaseText({ environmentId, cwd: cwd ?? "", fullPath }, isText)
  const file = { environmentId, cwd, relativePath: fullPath, exportFormat: chosen?.format }
  const downloading = useCaseFileDownload({
    ...file,
    name,
    size,
    chunkBytes: transfer?.chunkBytes ?? null,
    readText: read?.readAgain
  })
  const { download, key } = downloading
  const computer = project?.parts?.place ?? null
  const isSeenHere = ["image", "video"].includes(caseFilePreviewModeForName(name))
  const { handOver, isRunning, isSaved } = useHandOver({
    ...downloading,
    file,
    shown: read?.text?.contents ?? (isSeenHere ? shownFile(download) : null),
    computer,
    madeAs
  })

  const contents = kind === "markdown" && read?.text != null && !read.isBinary ? read.text.contents : null
  const reader = useDocReader(usePaperBlocks(contents ?? ""))

  const canHandOver = transfer !== undefined && !isRunning && download.status !== "downloading"
  const ask =
    project &&
    (() => {
      const target = { kind: "computer", environmentId, projectId: project.id } as const
      beginQuestion(navigation, target, `关于《${title}》，`)
    })
  const openMenu = () =>
    showAlert(title, undefined, [
      { text: "取消", style: "cancel" },
      ...(other ? [{ text: `改为导出 ${other.label}`, onPress: () => choose(other.format) }] : []),
      { text: isSaved ? "已保存" : "保存到手机", onPress: () => canHandOver && handOver("save") }
    ])
  const asOf = read === null ? downloading.asOf : read.asOf
  const busy = busyText(download, madeAs, isRunning)
  const whole = read === null ? shownFile(download)?.totalBytes : read.byteLength
  const type = caseFileTypeLabel(name, whole ?? size)
  const subtitle = [computer, version && `第 ${version} 版`, type].filter(Boolean).join(" · ")
  return (
    <View className="flex-1" style={{ backgroundColor: pageColor }}>
      <AndroidScreenHeader
        title={title}
        subtitle={subtitle}
        onBack={onBack}
        actions={[
          {
            accessibilityLabel: "更多",
            icon: "ellipsis",
            disabled: transfer === undefined,
            onPress: openMenu
          }
        ]}
      />
      {asOf !== null && <AsOfNote {...asOf} />}
      <View className="min-h-0 flex-1">
        {read === null ? (
          <View className="min-h-0 flex-1" style={{ paddingBottom: barInset }}>
            <DownloadedFileBody
              key={key}
              name={name}
              size={size}
              isOffered={transfer !== undefined}
              isLegacy={isLegacy}
              downloading={downloading}
              onOpen={() => handOver("open")}
            />
          </View>
        ) : (
          <TextFileBody
            read={read}
            reader={contents === null ? null : reader}
            bottomInset={barInset}
            isLegacy={isLegacy}
          />
        )}
      </View>
      <DocReaderBar
        reader={reader.bar}
        canRead={contents !== null}
        isCutShort={read?.text?.truncated === true}
        onAsk={ask}
        onShare={canHandOver ? () => handOver("share") : null}
        scrimColor={pageColor}
        steward={
          project && {
            active: isFocused,
            environmentId,
            projectId: project.id,
            projectTitle: project.title
          }
        }
      />
      {busy !== null && <BusyPill bottom={barInset} text={busy} />}
    </View>
  )
}
