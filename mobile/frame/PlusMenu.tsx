import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import type { ReactNode } from "react"
import { ControlPillMenu } from "../theme/views/menu/ControlPillMenu"
import { NO_CASE_CONTEXT, type CaptureContext } from "./capture/captureContext"
import { startCapture, useCaptureState } from "./capture/captureState"
import { captureObstacle } from "./capture/captureTargets"
import { captureTargetsAtom } from "./capture/captureTargetsAtom"
import { PillButton } from "./PillButton"
import { type PlusMenuId, tabPlusMenuItems } from "./plusMenu"

/** The menu that begins something new: for any case, or for the one whose page this is. */
export function PlusMenu({
  children,
  context = NO_CASE_CONTEXT
}: {
  readonly context?: CaptureContext | undefined
  /** The button, where the usual one does not fit. */
  readonly children?: ReactNode
}) {
  const navigation = useNavigation()
  const { environmentId, projectId, projectTitle } = context
  const targets = useAtomValue(captureTargetsAtom)
  const actions = tabPlusMenuItems({
    recording: useCaptureState().phase.kind !== "idle",
    noNotes: captureObstacle(targets, environmentId, { voice: true }),
    noDates: captureObstacle(targets, environmentId, { connected: true, allowOfflineSync: true })
  })
  const ofCase = environmentId === null || projectId === null ? undefined : { environmentId, projectId }
  const titled = ofCase && { ...ofCase, ...(projectTitle !== null && { projectTitle }) }
  const begin: Readonly<Record<PlusMenuId, () => void>> = {
    "record-note": () => startCapture(context),
    "scan-pdf": () => navigation.navigate("ImageProcessing", ofCase),
    "import-wechat": () => navigation.navigate("ContractReview", ofCase),
    "add-event": () => navigation.navigate("CaptureEvent", titled),
    "add-todo": () => navigation.navigate("CaptureTodo", titled)
  }
  return (
    <ControlPillMenu
      accessibilityLabel="新建"
      title={projectTitle === null ? undefined : `存到 ${projectTitle}`}
      actions={actions}
      onPressAction={({ nativeEvent: { event } }) => begin[event as PlusMenuId]()}
    >
      {children ?? <PillButton accessibilityLabel="新建" icon="plus" />}
    </ControlPillMenu>
  )
}
