import { use } from "react"
import { Pressable, View } from "react-native"
import { openAddress } from "../../../markdown/links/openAddress"
import { MarkdownFilesContext } from "../../../markdown/media/markdownFiles"
import { linkedInNet, namedFile, OpenFileContext } from "../../../markdown/media/opening/openedFile"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"
import { useCopyText } from "../../../theme/views/useCopyText"
import {
  type CitationCardEntry,
  type CitationCardGroup,
  citationCopyText,
  citationSourceFileName
} from "./citationCards"

interface CitationLinkButtonProps {
  readonly icon: SymbolName
  readonly label: string
  readonly onPress: () => void
}

function CitationLinkButton({ icon, label, onPress }: CitationLinkButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className="min-h-11 flex-row items-center gap-1.5 active:opacity-50"
    >
      <SymbolView name={icon} size={14} tintColorClassName="accent-icon-subtle" />
      <AppText className="text-sm text-foreground-muted">{label}</AppText>
    </Pressable>
  )
}

interface CitationDetailsProps {
  readonly group: CitationCardGroup
  readonly entry: CitationCardEntry
  /** Closes the sheet that shows the citation, and then opens the file. Left out where there is no sheet. */
  readonly leaveFor?: (open: () => void) => void
}

const atOnce = (open: () => void) => open()

/** What a citation quotes, and the ways to its source. */
export function CitationDetails({ entry: { citation }, group, leaveFor = atOnce }: CitationDetailsProps) {
  const files = use(MarkdownFilesContext)
  const openFile = use(OpenFileContext)
  const quoted = citationCopyText(citation)
  const { copied, copy } = useCopyText()
  const { path, url } = group
  const file =
    path === undefined || files === null ? null : namedFile(path, citationSourceFileName(group, path), files)
  const openUrl = (address: string) => {
    const shown = openFile && linkedInNet(address)
    if (shown) leaveFor(() => openFile?.(shown))
    else openAddress(address)
  }
  return (
    <View className="gap-1">
      {quoted !== "" && (
        <View className="gap-1 border-l-2 border-border pl-3">
          <AppText selectable className="text-base">
            {quoted}
          </AppText>
          <AppText className="text-xs text-foreground-muted">原文片段 · 取自材料快照，未经模型改写</AppText>
        </View>
      )}
      {quoted === "" && url === undefined && (
        <AppText className="text-sm text-foreground-muted">该来源没有可展示的原文摘录。</AppText>
      )}
      <View className="flex-row flex-wrap gap-x-5">
        {quoted !== "" && (
          <CitationLinkButton
            icon="doc.on.doc"
            label={copied ? "已复制" : "复制引文"}
            onPress={() => void copy(quoted, { target: "citation" })}
          />
        )}
        {file !== null && openFile !== null && (
          <CitationLinkButton
            icon="folder.open"
            label="在文件中查看"
            onPress={() => leaveFor(() => openFile(file))}
          />
        )}
        {url !== undefined && (
          <CitationLinkButton icon="safari" label="打开链接" onPress={() => openUrl(url)} />
        )}
      </View>
    </View>
  )
}
