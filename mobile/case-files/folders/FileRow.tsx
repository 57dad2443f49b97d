import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { Pressable, View } from "react-native"
import { CaseFileTypeIcon } from "../../docket/files/CaseFileTypeIcon"
import { caseFileTypeLabel } from "../../docket/files/caseFileTypes"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { wayBack } from "../../theme/presses/pressGuard"
import { AppText, RowText } from "../../theme/text/AppText"
import type { CaseTreeSearchMatch } from "./caseTreeSearch"

interface RowProps {
  readonly name: string
  readonly detail: string
  readonly isFolder: boolean
  readonly symbol: SymbolName
  readonly label: string
  readonly hint?: string
  readonly isDisabled?: boolean
  readonly onPress: () => void
}

export function Row({ detail, hint, isDisabled = false, isFolder, label, name, onPress, symbol }: RowProps) {
  return (
    <Pressable
      ref={symbol === "chevron.left" ? wayBack : null}
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityHint={hint}
      disabled={isDisabled}
      onPress={onPress}
      className={joinClasses(
        "min-h-16 flex-row items-center gap-3 px-4 py-2.5 active:bg-subtle",
        isDisabled && "opacity-55"
      )}
    >
      <CaseFileTypeIcon name={name} kind={isFolder ? "folder" : undefined} size={32} />
      <View className="min-w-0 flex-1 gap-0.5">
        <AppText numberOfLines={2} className="text-base">
          {name}
        </AppText>
        <RowText className="text-xs text-foreground-muted">{detail}</RowText>
      </View>
      {!isDisabled && <SymbolView name={symbol} size={16} tintColorClassName="accent-icon-subtle" />}
    </Pressable>
  )
}

export function ParentRow({ onPress }: { readonly onPress: () => void }) {
  return (
    <Row
      isFolder
      name="返回上一级"
      detail="回到上一层案卷目录"
      label="返回上一级目录"
      symbol="chevron.left"
      onPress={onPress}
    />
  )
}

const HINTS = { directory: "进入这个文件夹", file: "打开案卷文件", unknown: "打开案卷文件或进入下一级目录" }

interface FileRowProps {
  readonly entry: FilesystemBrowseEntry
  /** Where a search has found the entry. */
  readonly match?: CaseTreeSearchMatch | undefined
  /** Why the file cannot be chosen. */
  readonly refusal?: string | null | undefined
  readonly onPress: () => void
}

export function FileRow({ entry, match, onPress, refusal }: FileRowProps) {
  const { kind = "unknown", name, size } = entry
  // Older computers do not say what is a folder, so an unknown entry can always be opened.
  const refused = kind === "file" ? refusal : null
  const type = kind === "directory" ? "文件夹" : (refused ?? caseFileTypeLabel(name, size))
  return (
    <Row
      isFolder={kind === "directory"}
      name={name}
      detail={match === undefined ? type : `${match.parentLabel || "案卷根目录"} · ${type}`}
      label={name}
      hint={refused ?? HINTS[kind]}
      isDisabled={typeof refused === "string"}
      symbol="chevron.right"
      onPress={onPress}
    />
  )
}
