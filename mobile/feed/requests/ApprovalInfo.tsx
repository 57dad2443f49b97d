import { View } from "react-native"
import type { CommandFailure } from "../../connection/succeededOrAlert"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { SpokenAlert } from "../../theme/views/SpokenAlert"
import type { VeskoraRisk } from "../worklog/activityMeta"
import { VESKORA_APPROVAL_SUBTITLE, veskoraApprovalInfo, veskoraRiskLabel } from "./approvalTexts"
import type { PendingApproval } from "./pendingRequests"

const RISK_TONE: Readonly<Record<VeskoraRisk, string>> = {
  high: "text-adaptive-rose-600-400",
  medium: "text-warning-foreground",
  low: "text-foreground-muted"
}

/** Says how far an approval reaches, and how risky it is. */
export function ApprovalInfo({ approval }: { readonly approval: PendingApproval }) {
  const info = veskoraApprovalInfo(approval)
  if (info === null) return null
  return (
    <View className="mt-0.5 flex-row flex-wrap gap-x-3">
      <AppText className="text-sm text-foreground-muted">{VESKORA_APPROVAL_SUBTITLE}</AppText>
      {info.risk && (
        <AppText className={joinClasses("text-sm", RISK_TONE[info.risk])}>
          {veskoraRiskLabel(info.risk)}
        </AppText>
      )}
    </View>
  )
}

/** Tells the user that her decision has failed. The request stays, and can be decided again. */
export function FailedResponse({ error: { detail, title } }: { readonly error: CommandFailure }) {
  return (
    <View accessibilityRole="alert" className="rounded-xl bg-danger px-3 py-2">
      <SpokenAlert text={`${title}，${detail}`} />
      <AppText className="font-orvel-bold text-sm text-danger-foreground">{title}</AppText>
      <AppText className="text-sm text-danger-foreground">{detail}</AppText>
    </View>
  )
}
