import { useState } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { joinClasses } from "../../theme/joinClasses"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"
import { Card } from "../../theme/views/Card"
import type { ToolComputer } from "../computers/toolComputers"

/** Where something can be taken from. */
export interface Source<Kind extends string> {
  readonly kind: Kind
  readonly label: string
  readonly hint?: string
  readonly symbol: SymbolName
}

const ROW = "min-h-14 flex-row items-center gap-3 px-4 py-2 active:bg-subtle"

const rowClasses = (index: number) => joinClasses(ROW, index > 0 && "border-t border-border-subtle")

interface ComputerLineProps {
  /** Those that can be chosen. */
  readonly computers: ReadonlyArray<ToolComputer>
  readonly chosen: ToolComputer | null
  /** What it does with what it is given, in a word. */
  readonly work: string
  readonly onChoose: (computer: ToolComputer) => void
}

/** The computer that does the work. It is a button only where there are several to choose from. */
function ComputerLine({ chosen, computers, onChoose, work }: ComputerLineProps) {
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
        {chosen?.online && <View className="h-2 w-2 rounded-full bg-adaptive-emerald-600-400" />}
        <AppText numberOfLines={1} className="min-w-0 shrink text-sm text-foreground-muted">
          {chosen === null
            ? "没有在线的电脑"
            : `交给 ${chosen.label} ${work} · ${chosen.online ? "在线" : "不在线"}`}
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
                className={rowClasses(index)}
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
        <Card>
          {sources.map(({ hint, kind, label, symbol }, index) => (
            <Pressable
              key={kind}
              accessibilityRole="button"
              accessibilityLabel={label}
              accessibilityHint={hint}
              onPress={() => {
                onClose()
                onPick(kind)
              }}
              className={rowClasses(index)}
            >
              <SymbolView name={symbol} size={20} tintColorClassName="accent-icon" />
              <AppText className="flex-1 text-base">{label}</AppText>
              {hint !== undefined && <AppText className="text-sm text-foreground-muted">{hint}</AppText>}
            </Pressable>
          ))}
        </Card>
        <ComputerLine {...computer} />
      </View>
    </ComposerBottomSheet>
  )
}
