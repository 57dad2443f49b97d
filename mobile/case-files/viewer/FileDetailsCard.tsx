import type { ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { CaseFileTypeIcon } from "../../docket/files/CaseFileTypeIcon"
import { caseFileTypeLabel } from "../../docket/files/caseFileTypes"
import { formatCaseFileSize } from "../../docket/files/formatCaseFileSize"
import { AppText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import type { CaseFileDownloadState } from "./useCaseFileDownload"

interface FileDetailsCardProps {
  readonly name: string
  readonly size: number | undefined
  readonly detail?: string | undefined
  readonly action?: { readonly label: string; readonly onPress: () => void } | null
  readonly children?: ReactNode
}

/** Stands for a file that cannot be shown here, or has not been downloaded yet. */
export function FileDetailsCard({ action = null, children, detail, name, size }: FileDetailsCardProps) {
  return (
    <ScrollView contentContainerClassName="grow items-center justify-center p-6">
      <View className="w-full max-w-[440px] items-center gap-2 rounded-[24px] border border-border bg-card p-6">
        <CaseFileTypeIcon name={name} size={64} />
        <AppText selectable className="mt-2 text-center font-orvel-bold text-lg wrap-anywhere">
          {name}
        </AppText>
        <AppText className="text-sm text-foreground-muted">{caseFileTypeLabel(name, size)}</AppText>
        {detail !== undefined && (
          <AppText className="text-center text-sm text-foreground-muted">{detail}</AppText>
        )}
        {action !== null && <Button {...action} className="mt-3 min-h-12 self-stretch" />}
        {children}
      </View>
    </ScrollView>
  )
}

interface DownloadStatusProps {
  readonly download: CaseFileDownloadState
  readonly onCancel: () => void
  readonly onRetry: () => void
}

/** How far a file has come, or why it did not. */
export function DownloadStatus({ download, onCancel, onRetry }: DownloadStatusProps) {
  if (download.status === "failed") {
    return (
      <View className="mt-3 gap-3 self-stretch rounded-2xl bg-danger p-4">
        <AppText accessibilityLiveRegion="polite" className="text-center text-sm text-danger-foreground">
          {download.error}
        </AppText>
        <Button label="重试" look="quiet" onPress={onRetry} />
      </View>
    )
  }
  if (download.status !== "downloading") return null
  const { received, total } = download
  const percent = total > 0 ? Math.min(100, (received / total) * 100) : 0
  return (
    <View className="mt-3 gap-3 self-stretch rounded-2xl bg-subtle p-4">
      <AppText className="text-center text-sm tabular-nums">
        {`已下载 ${formatCaseFileSize(received)} / 共 ${formatCaseFileSize(total)}`}
      </AppText>
      <View
        accessibilityRole="progressbar"
        accessibilityLabel="下载进度"
        accessibilityValue={{ min: 0, max: 100, now: Math.round(percent) }}
        className="h-1.5 overflow-hidden rounded-full bg-subtle-strong"
      >
        <View className="h-full rounded-full bg-primary" style={{ width: `${percent}%` }} />
      </View>
      <Button label="取消" spoken="取消下载" look="quiet" onPress={onCancel} />
    </View>
  )
}
