import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ReactNode } from "react"
import { ANYWHERE } from "../capture/captureContext"
import { startCapture, useCaptureState } from "../capture/captureState"
import { pickCaptureTarget } from "../capture/targets/captureTargets"
import { captureTargetsAtom } from "../capture/targets/captureTargetsAtom"
import { ControlPillMenu } from "../theme/views/ControlPillMenu"
import { useMainTabChrome } from "./mainTabChrome"
import { PillButton } from "./PillButton"
import { type PlusMenuId, tabPlusMenuItems } from "./plusMenu"

const NOTE: PlusMenuId = "record-note"

/** Begins something new, from every main tab. */
export function PlusMenu({ children }: { readonly children?: ReactNode }) {
  const { onPlusAction } = useMainTabChrome()
  const targets = useAtomValue(captureTargetsAtom)
  const actions = tabPlusMenuItems({
    recording: useCaptureState().phase.kind !== "idle",
    canRecord: pickCaptureTarget(targets, null, { voice: true }) !== null,
    canCreate: pickCaptureTarget(targets, null, { connected: true, allowOfflineSync: true }) !== null
  })
  return (
    <ControlPillMenu
      accessibilityLabel="新建"
      actions={actions}
      onPressAction={({ nativeEvent: { event } }) =>
        event === NOTE ? startCapture(ANYWHERE) : onPlusAction(event)
      }
    >
      {children ?? <PillButton accessibilityLabel="新建" icon="plus" />}
    </ControlPillMenu>
  )
}
