import { Pressable } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { THREAD_LIST_V2_SETTLED_PAGE_COUNT } from "../sections/foldShelves"

/** Stands below the settled conversations if there are more, and shows them. */
export const ShowMoreSettled = ({
  hiddenCount,
  onPress
}: {
  readonly hiddenCount: number
  readonly onPress: () => void
}) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={`再显示 ${Math.min(hiddenCount, THREAD_LIST_V2_SETTLED_PAGE_COUNT)} 个已收起会话`}
    onPress={onPress}
    className="mx-3 my-2 min-h-11 items-center justify-center rounded-xl border border-dashed border-border px-3 active:opacity-60"
  >
    <AppText className="text-center text-sm text-foreground-muted">
      {`显示更多（隐藏的已收起会话：${hiddenCount} 个）`}
    </AppText>
  </Pressable>
)
