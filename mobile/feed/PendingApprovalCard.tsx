import type { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import type { ProviderApprovalDecision } from "@quarnix/contracts/orchestration/turnInputs"
import { useState } from "react"
import { Pressable, ScrollView, View } from "react-native"
import { joinClasses } from "../theme/joinClasses"
import { AppText } from "../theme/text/AppText"
import type { VeskoraRisk } from "./activityMeta"
import {
  DEFAULT_APPROVAL_OPTIONS,
  isLongApprovalDetail,
  pendingApprovalTitle,
  VESKORA_APPROVAL_SUBTITLE,
  veskoraApprovalInfo,
  veskoraRiskLabel,
  visibleApprovalOptions
} from "./approvalTexts"
import type { PendingApproval } from "./pendingRequests"

export interface PendingApprovalCardProps {
  readonly approval: PendingApproval
  readonly responseError: string | null
  readonly respondingApprovalId: ApprovalRequestId | null
  readonly onRespond: (requestId: ApprovalRequestId, decision: ProviderApprovalDecision) => void
}

const RISK_TONE: Readonly<Record<VeskoraRisk, string>> = {
  high: "text-adaptive-rose-600-400",
  medium: "text-warning-foreground",
  low: "text-foreground-muted"
}

function Detail({ detail }: { readonly detail: string }) {
  const [expanded, setExpanded] = useState(false)
  const text = (
    <AppText numberOfLines={expanded ? undefined : 4} className="text-sm text-foreground-secondary">
      {detail}
    </AppText>
  )
  if (!isLongApprovalDetail(detail)) return text
  return (
    <Pressable
      accessibilityRole="button"
      aria-expanded={expanded}
      onPress={() => setExpanded(!expanded)}
      className="min-h-11 gap-1 active:opacity-70"
    >
      {text}
      <AppText className="text-xs text-foreground-muted">{expanded ? "收起详情" : "展开详情"}</AppText>
    </Pressable>
  )
}

/** Asks the user for leave. */
export function PendingApprovalCard(props: PendingApprovalCardProps) {
  const { approval, onRespond, respondingApprovalId, responseError } = props
  const { detail, requestId } = approval
  const info = veskoraApprovalInfo(approval)
  const options = visibleApprovalOptions(approval.options ?? DEFAULT_APPROVAL_OPTIONS)
  const warning = options.find((option) => option.warning)?.warning
  const isResponding = respondingApprovalId === requestId
  return (
    <View className="shrink gap-2.5 rounded-[22px] border border-border bg-card p-4">
      {/* However much there is to read, the warning and the buttons stay on the screen. */}
      <ScrollView
        className="shrink grow-0"
        contentContainerClassName="gap-2.5"
        keyboardShouldPersistTaps="handled"
      >
        {responseError !== null && (
          <View accessibilityRole="alert" className="rounded-xl bg-danger px-3 py-2">
            <AppText className="font-orvel-bold text-sm text-danger-foreground">电脑没有接受这次操作</AppText>
            <AppText numberOfLines={2} className="text-sm text-danger-foreground">
              {responseError}
            </AppText>
          </View>
        )}
        <View>
          <AppText className="font-orvel-bold text-xs text-foreground-muted">需要你批准</AppText>
          <AppText accessibilityRole="header" className="mt-0.5 font-orvel-bold text-lg">
            {pendingApprovalTitle(approval)}
          </AppText>
          {info && (
            <View className="mt-0.5 flex-row flex-wrap gap-x-3">
              <AppText className="text-sm text-foreground-muted">{VESKORA_APPROVAL_SUBTITLE}</AppText>
              {info.risk && (
                <AppText className={joinClasses("text-sm", RISK_TONE[info.risk])}>
                  {veskoraRiskLabel(info.risk)}
                </AppText>
              )}
            </View>
          )}
        </View>
        {detail !== undefined && <Detail key={requestId} detail={detail} />}
      </ScrollView>
      {warning !== undefined && <AppText className="text-sm text-warning-foreground">{warning}</AppText>}
      <View className="flex-row flex-wrap gap-2.5">
        {options.map(({ decision, label }) => {
          const accepts = decision === "accept"
          return (
            <Pressable
              key={`${decision}:${label}`}
              accessibilityRole="button"
              disabled={isResponding}
              onPress={() => onRespond(requestId, decision)}
              className={joinClasses(
                "min-h-12 items-center justify-center rounded-full px-5 active:opacity-70",
                options.length <= 2 && "flex-1",
                accepts ? "bg-primary" : "bg-danger",
                isResponding && "opacity-55"
              )}
            >
              <AppText
                className={joinClasses(
                  "font-orvel-bold text-base",
                  accepts ? "text-primary-foreground" : "text-danger-foreground"
                )}
              >
                {label}
              </AppText>
            </Pressable>
          )
        })}
      </View>
    </View>
  )
}
