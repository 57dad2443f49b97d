import type { ReactNode } from "react"
import { ControlPillMenu } from "../theme/views/ControlPillMenu"
import { useMainTabChrome } from "./mainTabChrome"
import { PillButton } from "./PillButton"
import { plusMenuDestination, tabPlusMenuItems } from "./plusMenu"

// Notes are spoken on the spot, and that is yet to come. All others open a screen.
const ACTIONS = tabPlusMenuItems({ recording: false, canRecord: true, canCreate: true }).map((action) =>
  plusMenuDestination(action.id) === null
    ? { ...action, subtitle: "还没有开放", attributes: { disabled: true } }
    : action
)

/** Begins something new, from every main tab. */
export function PlusMenu({ children }: { readonly children?: ReactNode }) {
  const { onPlusAction } = useMainTabChrome()
  return (
    <ControlPillMenu
      accessibilityLabel="新建"
      actions={ACTIONS}
      onPressAction={({ nativeEvent }) => onPlusAction(nativeEvent.event)}
    >
      {children ?? <PillButton accessibilityLabel="新建" icon="plus" />}
    </ControlPillMenu>
  )
}
