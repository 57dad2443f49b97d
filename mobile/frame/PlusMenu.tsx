import type { ReactNode } from "react"
import { ControlPillMenu } from "../theme/views/ControlPillMenu"
import { useMainTabChrome } from "./mainTabChrome"
import { PillButton } from "./PillButton"
import { tabPlusMenuItems } from "./plusMenu"

// No computer is asked for notes, events or to-dos yet: the entries say so until the workbench brings them.
const ACTIONS = tabPlusMenuItems({ recording: false, canRecord: false, canCreate: false })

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
