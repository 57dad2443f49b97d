import { useState } from "react"
import type { MenuKey } from "../editor/OrvelComposerEditor"
import type { ComposerCommandItem } from "./commandItems"

/** Has a keyboard move through the open menu and choose from it. */
export const useMenuKeys = (
  items: ReadonlyArray<ComposerCommandItem>,
  onChoose: (item: ComposerCommandItem) => void
) => {
  const [markedId, setMarkedId] = useState<string | null>(null)
  const marked = items.findIndex(({ id }) => id === markedId)
  // Another menu begins without a mark.
  if (markedId !== null && marked < 0) setMarkedId(null)
  return {
    /** The entry that the arrows have led to. */
    markedId,
    /** Handles a key for the menu. False while no menu is open: then the key belongs to the text. */
    onMenuKey: (key: MenuKey): boolean => {
      const last = items.length - 1
      const reached = {
        Enter: Math.max(marked, 0),
        ArrowDown: marked === last ? 0 : marked + 1,
        ArrowUp: marked <= 0 ? last : marked - 1
      }
      const item = items[reached[key]]
      if (item === undefined) return false
      if (key === "Enter") onChoose(item)
      else setMarkedId(item.id)
      return true
    }
  }
}
