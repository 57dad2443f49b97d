import type { ComponentProps } from "react"
import { EmptyScreen } from "../../theme/views/EmptyState"

/** Shown in place of a case that was deleted while it was open, or to which an old link leads. */
export const NoSuchCase = (place: Pick<ComponentProps<typeof EmptyScreen>, "onBack" | "screenTitle">) => (
  <EmptyScreen
    {...place}
    title="没有找到这个案件"
    detail="案件可能已从电脑上删除，或者它的电脑已经移除。请从案件列表打开其他案件。"
  />
)
