import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { type ReactNode, useState } from "react"
import { Pressable, ScrollView, View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { ApprovalInfo, FailedResponse } from "./ApprovalInfo"
import { respondToApproval, useThreadApprovalResponse } from "./approvalResponse"
import {
  APPROVAL_CAPTION,
  approvalDetailLines,
  visibleApprovalOptions,
  approvalWarning,
  decidedLabel,
  isLongApprovalDetail,
  pendingApprovalTitle,
  spokenApproval
} from "./approvalTexts"
import type { PendingApproval } from "./pendingRequests"
import { useRequestCaption } from "./requestCaption"
import { RequestView } from "./RequestView"

interface PendingApprovalCardProps {
  readonly thread: ScopedThreadRef
  readonly approval: PendingApproval
}

function Detail({ detail }: { readonly detail: string }) {
  const [expanded, setExpanded] = useState(false)
  const text = (
    <AppText
      numberOfLines={approvalDetailLines(detail, expanded)}
      className="text-sm text-foreground-secondary"
    >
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

/**
 * The text of a request. A long one scrolls, so that the warning and the buttons stay on the screen. A line below says so,
 * because the text may be cut off after a whole line.
 */
function RequestText({ children }: { readonly children: ReactNode }) {
  const [height, setHeight] = useState(Infinity)
  const [textHeight, setTextHeight] = useState(0)
  return (
    <>
      <ScrollView
        className="shrink grow-0"
        contentContainerClassName="gap-2.5 web:overflow-y-clip"
        keyboardShouldPersistTaps="handled"
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        onContentSizeChange={(_, next) => setTextHeight(next)}
      >
        {children}
      </ScrollView>
      {textHeight > height + 1 && (
        <AppText className="text-xs text-foreground-muted">内容较长，请滑动看完</AppText>
      )}
    </>
  )
}

/** Asks the user to allow something. Mount a new card for each request. */
export function PendingApprovalCard({ approval, thread }: PendingApprovalCardProps) {
  const { detail } = approval
  const { decision: given, error, isResponding } = useThreadApprovalResponse(thread, approval)
  const title = pendingApprovalTitle(approval)
  const caption = useRequestCaption(thread.environmentId, APPROVAL_CAPTION)
  const options = visibleApprovalOptions(approval)
  const warning = approvalWarning(approval)
  const isDecided = isResponding || given !== null
  return (
    <RequestView className="shrink gap-2.5 rounded-[22px] border border-border bg-card p-4">
      <RequestText>
        {error !== null && <FailedResponse error={error} />}
        <View>
          {title !== caption && (
            <AppText className="font-orvel-bold text-xs text-foreground-muted">{caption}</AppText>
          )}
          <AppText accessibilityRole="header" className="mt-0.5 font-orvel-bold text-lg">
            {title}
          </AppText>
          <ApprovalInfo approval={approval} />
        </View>
        {detail !== undefined && <Detail detail={detail} />}
      </RequestText>
      {warning !== undefined && <AppText className="text-sm text-warning-foreground">{warning}</AppText>}
      <View className="flex-row flex-wrap gap-2.5">
        {options.map(({ decision, label }) => {
          const accepts = decision === "accept"
          return (
            <Pressable
              key={`${decision}:${label}`}
              accessibilityRole="button"
              accessibilityHint={spokenApproval(approval)}
              disabled={isDecided}
              onPress={() => void respondToApproval(thread, approval, decision)}
              className={joinClasses(
                "min-h-12 items-center justify-center rounded-full px-5 active:opacity-70",
                options.length <= 2 && "flex-1",
                accepts ? "bg-primary" : "bg-danger",
                isDecided && "opacity-55"
              )}
            >
              <AppText
                className={joinClasses(
                  "font-orvel-bold text-base",
                  accepts ? "text-primary-foreground" : "text-danger-foreground"
                )}
              >
                {given === decision ? decidedLabel(decision) : label}
              </AppText>
            </Pressable>
          )
        })}
      </View>
    </RequestView>
  )
}
