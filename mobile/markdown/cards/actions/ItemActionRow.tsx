import { type ReactNode, useState } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { tick } from "../../../platform/screen/tick"
import { useUniwindTheme } from "../../../theme/appearance/appearance"
import { LineIcon } from "../../../theme/icons/LineIcon"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { useAfterSheet } from "../../../theme/overlays/useAfterSheet"
import { AppText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import { BLOCK_ACTION_ICONS, BLOCK_ACTION_LABELS, type BlockActionKind } from "../../blocks/blockActions"
import { plainInlineText } from "../../blocks/inlineMarks"
import type { BlockActionState } from "../host/richBlockHost"
import { BlockMarkChip } from "./BlockMarkChip"

export interface ItemActionRowProps {
  /** What the item is about; names the sheet. */
  readonly title: string
  /** What screen readers say in place of the row's contents. */
  readonly accessibilityLabel?: string | undefined
  readonly action: BlockActionKind
  readonly state: BlockActionState
  /** The action's name once it has been done, if it may be done again. */
  readonly repeatLabel?: string | undefined
  /** Runs when the sheet has gone, so that it may open something else. */
  readonly onChoose: () => void
  readonly className?: string | undefined
  readonly children: ReactNode
}

function EndMark({ busy }: { readonly busy: boolean }) {
  return busy ? (
    <ActivityIndicator size="small" className="scale-70" colorClassName="accent-icon-muted" />
  ) : (
    <SymbolView name="chevron.right" size={12} tintColorClassName="accent-icon-subtle" />
  )
}

function ItemSheetActionRow(
  props: Pick<ItemActionRowProps, "action" | "state"> & {
    readonly label: string
    readonly onPress: (() => void) | null
  }
) {
  const { action, label, onPress, state } = props
  const colours = useUniwindTheme()
  return (
    <Pressable
      accessibilityRole={onPress === null ? "text" : "button"}
      accessibilityLabel={state.busy ? `${label}处理中` : label}
      aria-busy={state.busy}
      disabled={onPress === null || state.busy}
      onPress={onPress ?? undefined}
      className={joinClasses(
        "min-h-14 flex-row items-center gap-3 px-4 py-2 active:bg-subtle",
        state.busy && "opacity-60"
      )}
    >
      <LineIcon
        name={BLOCK_ACTION_ICONS[action]}
        size={18}
        color={colours[onPress === null ? "--color-icon-subtle" : "--color-icon"]}
      />
      {/* A result that has no room beside the label stands below it. */}
      <View className="min-w-0 flex-1 flex-row flex-wrap items-center gap-x-3 gap-y-1">
        <AppText className={joinClasses("grow text-base", onPress === null && "text-foreground-secondary")}>
          {label}
        </AppText>
        {state.mark !== null && <BlockMarkChip mark={state.mark} />}
      </View>
      {onPress !== null && <EndMark busy={state.busy} />}
    </Pressable>
  )
}

/** One item of a card. Where something can be done with it, or has been, all of it opens a sheet that says what. */
export function ItemActionRow(props: ItemActionRowProps) {
  const { accessibilityLabel, action, children, className, onChoose, repeatLabel, state, title } = props
  const [sheet, setSheet] = useState<"closed" | "open" | "closing">("closed")
  const { begin, closeAnd } = useAfterSheet(() => setSheet("closing"))
  const { available, busy, mark } = state
  const isPressable = available && (mark === null || repeatLabel !== undefined)

  // The item is as high as the row that it may become, so that nothing moves when the reply is finished.
  if (!isPressable && mark === null && sheet === "closed") {
    return <View className={joinClasses("min-h-11 justify-center pr-5", className)}>{children}</View>
  }

  const open = () => {
    tick()
    setSheet("open")
  }
  return (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={accessibilityLabel}
        accessibilityHint="查看这一条可做的操作"
        aria-busy={busy}
        disabled={busy}
        onPress={open}
        className={joinClasses("min-h-11 flex-row items-center gap-2 active:bg-subtle", className)}
      >
        <View className="min-w-0 flex-1">{children}</View>
        <EndMark busy={busy} />
      </Pressable>
      {sheet !== "closed" && (
        <ComposerBottomSheet
          title={plainInlineText(title)}
          visible={sheet === "open"}
          onClose={() => closeAnd()}
          onDismissed={() => {
            setSheet("closed")
            begin()
          }}
        >
          <Card className="mt-3 mb-2 rounded-2xl">
            <ItemSheetActionRow
              action={action}
              state={state}
              label={repeatLabel ?? BLOCK_ACTION_LABELS[action]}
              onPress={isPressable ? () => closeAnd(onChoose) : null}
            />
          </Card>
        </ComposerBottomSheet>
      )}
    </>
  )
}
