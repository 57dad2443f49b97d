import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { ActivityIndicator, Pressable, View } from "react-native"
import { useAsOf } from "../../../case-files/asOf"
import { AsOfNote } from "../../../case-files/AsOfNote"
import { whyUnread } from "../../../case-files/cache/caseFileErrors"
import { caseFolderAtom } from "../../../case-files/folders/caseFolderAtom"
import { useKnown } from "../../../connection/cachedQuery"
import type { Reachability } from "../../../connection/computers/reachability"
import { useIsPhoneOffline } from "../../../connection/environmentCatalog"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"
import { Card } from "../../../theme/views/Card"
import type { Case } from "../../data/useCase"
import type { CaseActions } from "../useCaseActions"

function EntryRow({
  entry,
  onPress
}: {
  readonly entry: FilesystemBrowseEntry
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={entry.name}
      onPress={onPress}
      className="min-h-14 flex-row items-center gap-3 px-4 active:bg-subtle"
    >
      <SymbolView
        name={entry.kind === "directory" ? "folder" : "doc.text"}
        size={20}
        tintColorClassName="accent-icon-muted"
      />
      <AppText numberOfLines={1} className="min-w-0 flex-1 text-base">
        {entry.name}
      </AppText>
      <SymbolView name="chevron.right" size={13} tintColorClassName="accent-chevron" />
    </Pressable>
  )
}

const NOTES = {
  online: { title: "案卷目录已就绪", text: "点击下方按钮浏览完整证据、文书与归档目录。" },
  away: {
    title: "本机已阅缓存材料随时可读",
    text: "电脑当前休眠，本机缓存文书可直接打开；电脑唤醒后自动同步最新目录。"
  },
  offline: {
    title: "本机已阅缓存材料随时可读",
    text: `${PHONE_OFFLINE}，本机缓存文书可直接打开；联网后自动同步最新目录。`
  }
} as const

/** What lies in the folder of a case, and the way to all that is below. */
export function CaseFilesTabPanel({
  actions: { openFile, openFileTree },
  isSeen,
  of: { project, ref },
  reachability
}: {
  readonly of: Case
  readonly reachability: Reachability
  readonly isSeen: boolean
  readonly actions: CaseActions
}) {
  const folder = project?.workspaceRoot
  const [known] = useKnown(
    folder === undefined
      ? []
      : [
          caseFolderAtom({
            environmentId: ref.environmentId,
            input: { partialPath: folder, cwd: folder }
          })
        ],
    isSeen
  )
  const asOf = useAsOf(ref.environmentId, known)
  const entries = known?.answer?.entries ?? []
  const failure = known?.error == null ? null : whyUnread(known.error)
  const isPending = reachability === "soon" || (reachability === "here" && known?.isAsking === true)
  const away = useIsPhoneOffline() ? "offline" : "away"
  const note =
    failure === null
      ? NOTES[reachability === "away" ? away : "online"]
      : { title: "案卷目录暂时无法打开", text: failure }
  const open = ({ fullPath, kind, name, size }: FilesystemBrowseEntry) =>
    kind === "directory" ? openFileTree() : openFile({ fullPath, name, size: size ?? null })
  return (
    <View className="gap-4 px-4">
      {asOf !== null && <AsOfNote {...asOf} />}
      {asOf === null && reachability === "here" && (isPending || entries.length > 0) && (
        <View className="flex-row items-center gap-2">
          <SymbolView name="checkmark.circle" size={16} tintColorClassName="accent-icon-muted" />
          <AppText className="min-w-0 shrink text-sm text-foreground-muted">
            本机缓存与同步说明：电脑在线，案卷根目录实时同步，点选文件可直接阅览
          </AppText>
        </View>
      )}
      <Card className="py-1">
        {entries.map((entry) => (
          <EntryRow key={entry.fullPath} entry={entry} onPress={() => open(entry)} />
        ))}
        {entries.length === 0 && isPending && (
          <ActivityIndicator className="py-6" colorClassName="accent-icon-muted" />
        )}
        {entries.length === 0 && !isPending && (
          <View className="gap-1 p-4">
            <AppText className="font-orvel-bold text-base">{note.title}</AppText>
            <AppText className="text-sm text-foreground-muted">{note.text}</AppText>
          </View>
        )}
      </Card>
      <Button label="打开完整案卷目录" onPress={openFileTree} />
    </View>
  )
}
