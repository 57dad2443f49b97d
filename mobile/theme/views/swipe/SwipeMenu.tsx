import type { MenuPoint } from "../../../platform/screen/contextMenu"
import { OverlayPortal } from "../../overlays/OverlayPortal"
import { OpenMenu } from "../menu/AndroidAnchoredMenu"
import { swipeActionsOf } from "./rowActions"
import type { SwipePlan } from "./swipeRules"

/** What a swipe uncovers, for whoever has a mouse or only keys. */
export function SwipeMenu({
  at,
  onClose,
  plan
}: {
  readonly plan: SwipePlan
  readonly at: MenuPoint
  readonly onClose: () => void
}) {
  const actions = swipeActionsOf(plan)
  return (
    <OverlayPortal isModal>
      <OpenMenu
        anchor={{ ...at, width: 0, height: 0 }}
        actions={actions.map(({ icon, label, name }) => ({ id: name, title: label, image: icon }))}
        onPressAction={({ nativeEvent: { event } }) =>
          actions.find(({ name }) => name === event)?.onPress(at)
        }
        onClose={onClose}
      />
    </OverlayPortal>
  )
}
