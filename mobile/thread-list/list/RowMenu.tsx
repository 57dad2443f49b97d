import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { useMemo } from "react"
import { environmentServerConfigsAtom } from "../../connection/environmentServers"
import { OpenMenu } from "../../theme/views/menu/AndroidAnchoredMenu"
import { movePlanner } from "../actions/moveThread"
import { rowId } from "../order/threadMoves"
import type { RowMenuRequest } from "../rows/ThreadListV2Row"
import { buildThreadMenu, rowAbilities, snoozeMenu } from "../rows/threadMenu"
import { resolveSnoozePresets } from "../sections/snooze"
import { chooseThreadAction } from "./chooseThreadAction"

/** What can be done at the moment in which the menu opens. It stays as it is while the user reads it. */
const entriesNow = ({ item, menu }: RowMenuRequest) => {
  const { thread } = item
  const now = new Date()
  const presets = resolveSnoozePresets(now)
  if (menu === "snooze") return { presets, title: "暂停至", actions: snoozeMenu(presets) }
  const plan = movePlanner(item.pinned ? "pinned" : "active")
  const { capabilities } =
    appAtomRegistry.get(environmentServerConfigsAtom).get(thread.environmentId)?.environment ?? {}
  const actions = buildThreadMenu({
    thread,
    row: item,
    can: rowAbilities(capabilities, thread),
    canMoveUp: plan(rowId(thread), "up") !== null,
    canMoveDown: plan(rowId(thread), "down") !== null,
    presets,
    now: now.toISOString()
  })
  return { presets, title: undefined, actions }
}

export function RowMenu({
  onClose,
  request
}: {
  readonly request: RowMenuRequest
  readonly onClose: () => void
}) {
  const { actions, presets, title } = useMemo(() => entriesNow(request), [request])
  if (actions.length === 0) return null
  return (
    <OpenMenu
      anchor={{ ...request.at, width: 0, height: 0 }}
      title={title}
      actions={actions}
      onPressAction={({ nativeEvent }) => chooseThreadAction(nativeEvent.event, request.item.thread, presets)}
      onClose={onClose}
    />
  )
}
