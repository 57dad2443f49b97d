import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import { Card } from "../../theme/views/Card"
import { askToDeletePages } from "./photographPages"

interface LeftPagesProps {
  readonly title: string
  readonly detail: string
  /** Names the pages in the question whether to delete them, such as "这 3 页". */
  readonly what: string
  /** True while there is no computer that could go on with the pages. */
  readonly disabled: boolean
  /** True if another computer is there, and the pages wait for the one that has their case. */
  readonly isOwnAwaited: boolean
  readonly onDelete: () => void
  readonly onGoOn: () => void
  /** Photographs a page that is missing. Absent if the pages are no photographs. */
  readonly onPhotograph?: (() => void) | undefined
}

/** Pages that are still on the phone, because the lawyer went away or something failed before they were used. */
export function LeftPages(props: LeftPagesProps) {
  const { detail, disabled, isOwnAwaited, onDelete, onGoOn, onPhotograph, title, what } = props
  return (
    <Card className="gap-4 p-5">
      <View className="gap-1">
        <AppText className="font-orvel-bold text-lg">{title}</AppText>
        <AppText className="text-sm text-foreground-muted">
          {isOwnAwaited ? `${detail}。等那台电脑连上后才能继续` : detail}
        </AppText>
      </View>
      <View className="flex-row flex-wrap gap-2.5">
        <Button
          label="删除"
          look="quiet"
          className="grow px-3"
          onPress={() => void askToDeletePages(what).then((isMeant) => isMeant && onDelete())}
        />
        {onPhotograph !== undefined && (
          <Button
            label="再拍一页"
            look="quiet"
            className="grow px-3"
            disabled={disabled}
            onPress={onPhotograph}
          />
        )}
        <Button label="继续" className="grow-[2] px-3" disabled={disabled} onPress={onGoOn} />
      </View>
    </Card>
  )
}
