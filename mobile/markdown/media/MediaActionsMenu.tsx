import type { ReactNode } from "react"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"
import type { MediaActionsSource } from "./useFileShare"
import { mediaTitle, useMediaActions } from "./useMediaActions"

interface MediaActionsMenuProps {
  readonly source: MediaActionsSource
  /** The picture or video, which may have a short press of its own. */
  readonly children: ReactNode
}

/** The menu that a long press on a picture or video opens. */
export function MediaActionsMenu({ children, source }: MediaActionsMenuProps) {
  const actions = useMediaActions(source)
  return (
    <ControlPillMenu
      shouldOpenOnLongPress
      title={mediaTitle(source)}
      actions={actions.map(({ disabled, id, title }) => ({ id, title, attributes: { disabled } }))}
      onPressAction={({ nativeEvent }) => actions.find(({ id }) => id === nativeEvent.event)?.run()}
    >
      {children}
    </ControlPillMenu>
  )
}
