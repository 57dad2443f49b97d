import { useState } from "react"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { chosenState } from "../../theme/pickers/chosenState"
import { catchSecondTap } from "../../theme/presses/pressGuard"
import { AppText } from "../../theme/text/AppText"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { ROW } from "../../theme/views/rows/rowParts"
import type { ToolComputer } from "../computers/toolComputers"

/** Where something can be taken from. */
export interface Source<Kind extends string> {
  readonly kind: Kind
  readonly label: string
  readonly hint?: string
  readonly symbol: SymbolName
}

interface ComputerLineProps {
  /** The computers that can be chosen. */
  readonly computers: ReadonlyArray<ToolComputer>
  readonly chosen: ToolComputer | null
  /** What the computer does, as "审" in "交给 办公室电脑 审". */
  readonly work: string
  readonly onChoose: (computer: ToolComputer) => void
}

/** The computer that does the work. It is a button only where there are several to choose from. */
function ComputerLine({ chosen, computers, onChoose, work }: ComputerLineProps) {
  const [isOpen, setIsOpen] = useState(false)
  const hasChoice = computers.length > 1
  const toggle = () => {
    // A double tap opens the choice, and does not close it again.
    catchSecondTap()
    setIsOpen((now) => !now)
  }
  return (
    <View>
      <Pressable
        accessibilityRole={hasChoice ? "button" : "text"}
        {...(hasChoice && { "aria-expanded": isOpen })}
        disabled={!hasChoice}
        onPress={toggle}
        className="min-h-11 flex-row items-center gap-2.5 px-4"
      >
        {chosen?.online && <View className="h-2 w-2 rounded-full bg-adaptive-emerald-600-400" />}
        <AppText numberOfLines={1} className="min-w-0 shrink text-sm text-foreground-muted">
          {chosen === null
            ? "没有在线的电脑"
            : `交给 ${chosen.label} ${work} · ${chosen.online ? "在线" : chosen.isComing ? "正在连接" : "不在线"}`}
        </AppText>
        {hasChoice && (
          <SymbolView
            name={isOpen ? "chevron.down" : "chevron.right"}
            size={12}
            tintColorClassName="accent-icon-muted"
          />
        )}
      </Pressable>
      {isOpen && hasChoice && (
        <RowGroup>
          {computers.map((computer) => {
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
                className={`${ROW} active:bg-subtle`}
              >
                <AppText className={joinClasses("flex-1 text-base", isChosen && "font-orvel-bold")}>
                  {computer.fullName}
                </AppText>
                {isChosen && <SymbolView name="checkmark" size={18} tintColorClassName="accent-icon" />}
              </Pressable>
            )
          })}
        </RowGroup>
      )}
    </View>
  )
}

interface SourceSheetProps<Kind extends string> extends ComputerLineProps {
  readonly visible: boolean
  readonly title: string
  readonly sources: ReadonlyArray<Source<Kind>>
  readonly onPick: (kind: Kind) => void
  readonly onClose: () => void
}

/** Where the material comes from, and which computer gets it. */
export function SourceSheet<Kind extends string>(props: SourceSheetProps<Kind>) {
  const { onClose, onPick, sources, title, visible, ...computer } = props
  return (
    <ComposerBottomSheet visible={visible} title={title} onClose={onClose} instantDismiss>
      <View className="gap-2 pt-4">
        <RowGroup>
          {sources.map(({ hint, kind, label, symbol }) => (
            <Pressable
              key={kind}
              accessibilityRole="button"
              accessibilityLabel={label}
              accessibilityHint={hint}
              onPress={() => {
                onClose()
                onPick(kind)
              }}
              className={`${ROW} active:bg-subtle`}
            >
              <SymbolView name={symbol} size={20} tintColorClassName="accent-icon" />
              <AppText className="flex-1 text-base">{label}</AppText>
              {hint !== undefined && <AppText className="text-sm text-foreground-muted">{hint}</AppText>}
            </Pressable>
          ))}
        </RowGroup>
        <ComputerLine {...computer} />
      </View>
    </ComposerBottomSheet>
  )
}
