import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentMachineKind } from "@quarnix/contracts/environment/environmentDescriptor"
import { Pressable, View } from "react-native"
import { EnvironmentMachineSymbol } from "../../connection/computers/EnvironmentMachineSymbol"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText, RowText } from "../../theme/text/AppText"
import { CaseMark } from "./CaseMark"
import { PendingTaskMenu, type PendingTaskRowProps, usePendingTaskButton } from "./pendingTaskParts"

interface PendingTaskCardProps extends PendingTaskRowProps {
  /** Null while the phone does not know the case. */
  readonly project: ScopedProject | null
  readonly machine: EnvironmentMachineKind
}

/** An unsent task among the cards of conversations. */
export function PendingTaskCard(props: PendingTaskCardProps) {
  const { environmentLabel, machine, pendingTask, project, projectTitle } = props
  const { button, icon, text } = usePendingTaskButton(props)
  const isDraft = pendingTask.kind === "draft"
  const colour = isDraft ? "text-adaptive-amber-700-300" : "text-foreground-muted"
  return (
    <View className="flex-row items-center">
      <Pressable {...button} className="min-w-0 flex-1 gap-1 rounded-xl px-3 py-2.5 active:bg-subtle">
        <View className="flex-row items-center gap-1.5">
          {project && <CaseMark project={project} />}
          <RowText className="min-w-0 flex-1 text-xs text-foreground-muted">{projectTitle}</RowText>
          {isDraft && <SymbolView name={icon} size={12} tintColorClassName="accent-adaptive-amber-700-300" />}
          <AppText className={joinClasses("shrink text-xs", colour)}>{text}</AppText>
        </View>
        <RowText className="font-orvel-medium text-base">{pendingTask.title}</RowText>
        {environmentLabel !== null && (
          <View className="flex-row items-center gap-1.5">
            <EnvironmentMachineSymbol kind={machine} size={11} tintColorClassName="accent-icon-muted" />
            <RowText className="min-w-0 flex-1 text-xs text-foreground-muted">{environmentLabel}</RowText>
          </View>
        )}
      </Pressable>
      <PendingTaskMenu pendingTask={pendingTask} />
    </View>
  )
}
