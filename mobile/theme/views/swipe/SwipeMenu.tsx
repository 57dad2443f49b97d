import type { MenuPoint } from "../../../platform/screen/contextMenu"
import { OpenMenu } from "../menu/AndroidAnchoredMenu"
import type { SwipePlan } from "./swipeRules"

/** The buttons behind a row as a menu, for users with a mouse or a keyboard. */
export function SwipeMenu({
  at,
  onClose,
  plan
}: {
  readonly plan: SwipePlan
  readonly at: MenuPoint
  readonly onClose: () => void
}) {
  return (
    <OpenMenu
      anchor={{ ...at, width: 0, height: 0 }}
      actions={plan.map(({ icon, isDestructive, label }) => ({
        id: label,
        title: label,
        image: icon,
        attributes: { destructive: isDestructive }
      }))}
      onPressAction={({ nativeEvent: { event } }) => plan.find(({ label }) => label === event)?.onPress(at)}
      onClose={onClose}
    />
  )
}
