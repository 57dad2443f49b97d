import { Pressable } from "react-native"
import { joinClasses } from "../../theme/joinClasses"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { AppText } from "../../theme/text/AppText"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { ROW } from "../../theme/views/rows/rowParts"
import type { ImageBatch } from "./batch/imageBatch"
import { type MaterialMove, moveMaterial } from "./imageMaterials"
import { useBatchState } from "./openBatches"

interface MenuRowProps {
  readonly label: string
  readonly disabled?: boolean
  readonly isDestructive?: boolean
  readonly onPress: () => void
}

function MenuRow({ disabled = false, isDestructive = false, label, onPress }: MenuRowProps) {
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(ROW, "active:bg-subtle", disabled && "opacity-40")}
    >
      <AppText className={joinClasses("text-base", isDestructive && "text-danger-foreground")}>
        {label}
      </AppText>
    </Pressable>
  )
}

const MOVES: ReadonlyArray<readonly [label: string, move: MaterialMove, towardsStart: boolean]> = [
  ["前移", "forward", true],
  ["后移", "backward", false],
  ["移到最前", "first", true],
  ["移到最后", "last", false]
]

interface MaterialMenuProps {
  readonly batch: ImageBatch
  /** The image that the menu is about. Null while the menu is closed. */
  readonly localId: string | null
  readonly onClose: () => void
}

/** Moves an image among the others, or takes it out. */
export function MaterialMenu({ batch, localId, onClose }: MaterialMenuProps) {
  const { materials } = useBatchState(batch)
  const index = materials.findIndex((each) => each.localId === localId)
  const material = materials[index]
  if (material === undefined) return null
  const hasFailed = material.status === "failed"
  const closing = (act: () => void) => () => {
    onClose()
    act()
  }
  return (
    <ComposerBottomSheet
      visible
      title={hasFailed ? (material.error ?? "处理失败") : material.name}
      onClose={onClose}
      instantDismiss
    >
      <RowGroup className="mt-4">
        {!hasFailed &&
          MOVES.map(([label, move, towardsStart]) => (
            <MenuRow
              key={move}
              label={label}
              disabled={index === (towardsStart ? 0 : materials.length - 1)}
              onPress={closing(() =>
                batch.change({ materials: moveMaterial(materials, material.localId, move) })
              )}
            />
          ))}
        <MenuRow label="删除" isDestructive onPress={closing(() => batch.remove([material.localId]))} />
      </RowGroup>
    </ComposerBottomSheet>
  )
}
