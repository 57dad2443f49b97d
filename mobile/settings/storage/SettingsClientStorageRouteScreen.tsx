import { useAtom, useAtomValue } from "@effect/atom-react/Hooks"
import { resolveEnvironmentMachineKind } from "@quarnix/contracts/server/serverConfig"
import { compareNames } from "@quarnix/shared/compareNames"
import { useNavigation } from "@react-navigation/native"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { ActivityIndicator, Pressable, View } from "react-native"
import type { PapersSummary } from "../../case-files/papers/papersOnPhone"
import { EnvironmentMachineSymbol } from "../../connection/computers/EnvironmentMachineSymbol"
import { fullComputerNamesAtom } from "../../connection/computers/environments"
import { useServerConfigs } from "../../connection/environmentServers"
import { showAlert } from "../../platform/screen/alerts"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { Rows } from "../../theme/views/rows/RowGroup"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { SettingsPage } from "../SettingsPage"
import type { ClientCacheSummary } from "./automaticCaches"
import { formatStorageBytes } from "./formatStorageBytes"
import { clearClientCacheAtom, clearPapersAtom } from "./storageAtoms"
import { StorageItemRow } from "./StorageRows"
import { useStorageSummaries } from "./useStorageSummaries"

const askToClear = (title: string, message: string, action: string, clear: () => void) =>
  showAlert(title, message, [
    { text: "取消", style: "cancel" },
    { text: action, style: "destructive", onPress: clear }
  ])

const ONLY_CACHES = "只清自动存的缓存。电脑连接、登录状态、你的设置和存到手机的材料都不动。"

function Note({ children }: { readonly children: string }) {
  return <AppText className="py-3 text-sm text-foreground-muted">{children}</AppText>
}

function Problem({ children }: { readonly children: string }) {
  return (
    <AppText selectable accessibilityLiveRegion="polite" className="py-3 text-sm text-danger-foreground">
      {children}
    </AppText>
  )
}

const NO_PAPERS: PapersSummary = { paperCount: 0, ofDeletedCases: 0, totalBytes: 0 }

function PapersRow({
  disabled,
  isClearing,
  isUnreadable,
  onClear,
  papers
}: {
  readonly papers: PapersSummary | null
  readonly isUnreadable: boolean
  readonly disabled: boolean
  readonly isClearing: boolean
  readonly onClear: () => void
}) {
  const { ofDeletedCases, paperCount, totalBytes } = papers ?? NO_PAPERS
  const size = formatStorageBytes(totalBytes)
  const originals =
    ofDeletedCases === 0
      ? "原件仍在电脑里，需要时可重新下载。"
      : `其中 ${ofDeletedCases} 份的案件已从电脑删除，清除后可能找不回来。`
  const ask = () =>
    askToClear(
      "清除存到手机的材料？",
      `这会删除手机上保存的 ${paperCount} 份离线材料（${size}）。${originals}`,
      "清除材料",
      onClear
    )
  const uncounted = isUnreadable ? "暂时统计不了材料" : "正在统计材料…"
  const action = totalBytes > 0 ? `清除 ${size}` : "0 B"
  return (
    <StorageItemRow
      icon={<SymbolView name="folder" size={20} tintColorClassName="accent-icon-muted" />}
      title={papers === null ? uncounted : `${paperCount} 份材料`}
      description="没网也能看；清缓存不会动它们"
      actionLabel={isClearing ? "正在清除…" : action}
      disabled={disabled || totalBytes === 0}
      onAction={ask}
    />
  )
}

function ComputerCacheRows({
  clientCache,
  disabled,
  onClear
}: {
  readonly clientCache: ClientCacheSummary
  readonly disabled: boolean
  readonly onClear: (environmentId: ClientCacheSummary["environments"][number]["environmentId"]) => void
}) {
  const names = useAtomValue(fullComputerNamesAtom)
  const configs = useServerConfigs()
  if (clientCache.environments.length === 0) {
    return <Note>还没有电脑缓存，看过会话和案件后会显示在这里。</Note>
  }
  const computers = clientCache.environments
    .map((computer) => ({
      ...computer,
      name: names.get(computer.environmentId) ?? computer.environmentId
    }))
    .toSorted((a, b) => compareNames(a.name, b.name))
  return computers.map(({ environmentId, name: title, payloadBytes }) => {
    return (
      <StorageItemRow
        key={environmentId}
        icon={
          <EnvironmentMachineSymbol
            kind={resolveEnvironmentMachineKind(configs.get(environmentId) ?? null)}
            size={20}
            tintColorClassName="accent-icon-muted"
          />
        }
        title={title}
        description="看过的会话和案件，自动存的"
        actionLabel={`清除 ${formatStorageBytes(payloadBytes)}`}
        disabled={disabled}
        onAction={() =>
          askToClear(
            `清除 ${title} 的缓存？`,
            "这会删除此电脑的离线会话和案件缓存，但会保留电脑连接、登录状态、设置和存到手机的材料。",
            "清除缓存",
            () => onClear(environmentId)
          )
        }
      />
    )
  })
}

function ClearAllButton({
  disabled,
  isClearing,
  onPress
}: {
  readonly disabled: boolean
  readonly isClearing: boolean
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="清除全部缓存"
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "mt-5 min-h-12 flex-row items-center justify-center gap-2 rounded-full border border-border-subtle bg-card px-5 active:bg-subtle",
        disabled && "opacity-40"
      )}
    >
      {isClearing && <ActivityIndicator size="small" colorClassName="accent-icon-muted" />}
      <AppText className="font-orvel-bold text-base text-danger-foreground">清除全部缓存</AppText>
    </Pressable>
  )
}

/** What fills the phone, and how to be rid of it. */
export default function SettingsClientStorageRouteScreen() {
  const navigation = useNavigation()
  const { clientCache, isCacheUnreadable, papers, totalBytes } = useStorageSummaries()
  const [clearing, clearCaches] = useAtom(clearClientCacheAtom)
  const [clearingPapers, clearPapers] = useAtom(clearPapersAtom)
  const isClearing = clearing.waiting || clearingPapers.waiting
  const hasFailed = AsyncResult.isFailure(clearing) || AsyncResult.isFailure(clearingPapers)
  return (
    <SettingsPage title="本地存储">
      <AppText className="text-sm text-foreground-muted tabular-nums">
        {totalBytes === null ? "正在统计本地存储…" : `手机上一共存了 ${formatStorageBytes(totalBytes)}`}
      </AppText>

      <SectionHeading
        className="mt-7"
        title="你存到手机的材料"
        action={
          papers?.paperCount ? { label: "查看", onPress: () => navigation.navigate("KeptPapers") } : undefined
        }
      />
      <Rows>
        <PapersRow
          papers={papers}
          isUnreadable={isCacheUnreadable}
          disabled={isClearing}
          isClearing={clearingPapers.waiting}
          onClear={() => clearPapers()}
        />
      </Rows>

      <SectionHeading className="mt-7" title="电脑缓存" />
      {isCacheUnreadable && <Problem>本地缓存暂时不可用，请重启应用后重试。</Problem>}
      {clientCache === null && !isCacheUnreadable && (
        <View className="flex-row items-center gap-2">
          <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
          <Note>正在检查电脑缓存…</Note>
        </View>
      )}
      {clientCache !== null && !isCacheUnreadable && (
        <Rows>
          <ComputerCacheRows
            clientCache={clientCache}
            disabled={isClearing}
            onClear={(environmentId) => clearCaches({ type: "environment", environmentId })}
          />
        </Rows>
      )}

      <ClearAllButton
        isClearing={clearing.waiting}
        disabled={isClearing || isCacheUnreadable || (clientCache?.recordCount ?? 0) === 0}
        onPress={() =>
          askToClear("清除全部缓存？", ONLY_CACHES, "清除全部缓存", () => clearCaches({ type: "all" }))
        }
      />
      <Note>{ONLY_CACHES}</Note>
      {hasFailed && !isClearing && <Problem>清除失败，请稍后重试。</Problem>}
    </SettingsPage>
  )
}
