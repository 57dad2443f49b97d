import type { ReactNode } from "react"
import { ControlPillMenu } from "../../theme/views/ControlPillMenu"
import { type MediaActionsSource, useMediaActions } from "./useMediaActions"

interface MediaActionsMenuProps {
  /** Without one there is nothing to be done, and no menu. */
  readonly source: MediaActionsSource | null
  readonly accessibilityLabel: string
  readonly children: ReactNode
}

/** What can be done with a picture, video or file opens when it is pressed. */
export function MediaActionsMenu({ accessibilityLabel, children, source }: MediaActionsMenuProps) {
  const { actions, title } = useMediaActions(source)
  if (actions.length === 0) return children
  return (
    <ControlPillMenu
      title={title}
      accessibilityLabel={accessibilityLabel}
      actions={actions.map(({ disabled, id, title: text }) => ({
        id,
        title: text,
        attributes: { disabled }
      }))}
      onPressAction={({ nativeEvent }) => actions.find(({ id }) => id === nativeEvent.event)?.run()}
    >
      {children}
    </ControlPillMenu>
  )
}
