import { useState } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { joinClasses } from "../../../theme/joinClasses"
import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { chosenState } from "../../../theme/pickers/chosenState"
import { AppText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import type { ReviewComputer } from "../service/reviewComputers"

export type ContractSource = "camera" | "library" | "file" | "case"

const CONTRACT_SOURCE_OPTIONS: ReadonlyArray<{
  readonly kind: ContractSource
  readonly label: string
  readonly hint?: string
  readonly symbol: SymbolName
}> = [
  { kind: "camera", label: "拍照", hint: "多页连拍", symbol: "camera" },
  { kind: "library", label: "从相册选", symbol: "photo" },
  { kind: "file", label: "从文件选", hint: "Word / PDF", symbol: "doc.text" },
  { kind: "case", label: "案件里的文件", hint: "电脑上的", symbol: "folder" }
]

interface RowProps {
  readonly isFirst: boolean
  readonly onPress: () => void
}

const ROW = "min-h-14 flex-row items-center gap-3 px-4 py-2 active:bg-subtle"

function SourceRow({
  hint,
  isFirst,
  label,
  onPress,
  symbol
}: RowProps & (typeof CONTRACT_SOURCE_OPTIONS)[number]) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityHint={hint}
      onPress={onPress}
      className={joinClasses(ROW, !isFirst && "border-t border-border-subtle")}
    >
      <SymbolView name={symbol} size={20} tintColorClassName="accent-icon" />
      <AppText className="flex-1 text-base">{label}</AppText>
      {hint !== undefined && <AppText className="text-sm text-foreground-muted">{hint}</AppText>}
    </Pressable>
  )
}

interface ComputerLineProps {
  readonly computers: ReadonlyArray<ReviewComputer>
  readonly chosen: ReviewComputer | null
  readonly onChoose: (computer: ReviewComputer) => void
}

/** Who reviews it. There is something to press only where there is a choice. */
function ComputerLine({ chosen, computers, onChoose }: ComputerLineProps) {
  const [isOpen, setIsOpen] = useState(false)
  const hasChoice = computers.length > 1
  return (
    <View>
      <Pressable
        accessibilityRole={hasChoice ? "button" : "text"}
        {...(hasChoice && { "aria-expanded": isOpen })}
        disabled={!hasChoice}
        onPress={() => setIsOpen((now) => !now)}
        className="min-h-11 flex-row items-center gap-2.5 px-4"
      >
        {chosen !== null && <View className="h-2 w-2 rounded-full bg-adaptive-emerald-600-400" />}
        <AppText numberOfLines={1} className="min-w-0 shrink text-sm text-foreground-muted">
          {chosen === null ? "没有在线的电脑" : `交给 ${chosen.label} 审 · 在线`}
        </AppText>
        {hasChoice && (
          <SymbolView
            name={isOpen ? "chevron.down" : "chevron.right"}
            size={12}
            tintColorClassName="accent-icon-muted"
          />
        )}
      </Pressable>
      {isOpen && (
        <Card>
          {computers.map((computer, index) => {
            const isChosen = computer.environmentId === chosen?.environmentId
            return (
              <Pressable
                key={computer.environmentId}
                accessibilityRole="button"
                {...chosenState(isChosen)}
                onPress={() => {
                  setIsOpen(false)
                  onChoose(computer)
                }}
                className={joinClasses(ROW, index > 0 && "border-t border-border-subtle")}
              >
                <AppText className={joinClasses("flex-1 text-base", isChosen && "font-orvel-bold")}>
                  {computer.label}
                </AppText>
                {isChosen && <SymbolView name="checkmark" size={18} tintColorClassName="accent-icon" />}
              </Pressable>
            )
          })}
        </Card>
      )}
    </View>
  )
}

interface ContractReviewSourceSheetProps extends ComputerLineProps {
  readonly visible: boolean
  readonly onPick: (kind: ContractSource) => void
  readonly onClose: () => void
}

/** Where the contract comes from, and which computer gets it. */
export function ContractReviewSourceSheet(props: ContractReviewSourceSheetProps) {
  const { onClose, onPick, visible, ...computer } = props
  return (
    <ComposerBottomSheet visible={visible} title="选一份合同" onClose={onClose}>
      <View className="gap-2 pt-4">
        <Card>
          {CONTRACT_SOURCE_OPTIONS.map((option, index) => (
            <SourceRow
              key={option.kind}
              {...option}
              isFirst={index === 0}
              onPress={() => onPick(option.kind)}
            />
          ))}
        </Card>
        <ComputerLine {...computer} />
      </View>
    </ComposerBottomSheet>
  )
}
