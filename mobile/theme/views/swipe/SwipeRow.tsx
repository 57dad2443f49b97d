import { type ComponentRef, type ReactNode, use, useLayoutEffect, useMemo, useRef, useState } from "react"
import { useWindowDimensions, View, type ViewProps } from "react-native"
import Animated from "react-native-reanimated"
import { contextMenu, type MenuPoint } from "../../../platform/screen/contextMenu"
import { catchMoves } from "../../presses/pressGuard"
import { offeredBy, rowActions, RowActionsContext } from "./rowActions"
import { SwipeButtons } from "./SwipeButtons"
import { RowSurfaceContext, useSwipe } from "./swipeContext"
import { SwipeMenu } from "./SwipeMenu"
import type { SwipePlan } from "./swipeRules"

/** How long the row takes to slide out, and after that the rows below it to close up. */
interface LeavingTimes {
  readonly slideMs: number
  readonly closeMs: number
}

interface SwipeRowProps extends ViewProps {
  readonly id: string
  /** Gives the buttons of the row when a finger comes down, because they may depend on the moment. */
  readonly planNow: () => SwipePlan
  /** Set while the row is on its way out of the list. */
  readonly leaving: LeavingTimes | null
  readonly children: ReactNode
}

/** A row of a `SwipeArea`, with the buttons behind it that a swipe to the left uncovers. */
export function SwipeRow({ children, id, leaving, planNow, ...frame }: SwipeRowProps) {
  const { width } = useWindowDimensions()
  const swipe = useSwipe()
  const view = useRef<ComponentRef<typeof View>>(null)
  const [height, setHeight] = useState<number | null>(null)
  const [menuAt, setMenuAt] = useState<MenuPoint | null>(null)
  // Stays the same object until the row gets other buttons. Otherwise each swipe would have the row's content drawn anew.
  const offered = offeredBy(planNow())
  const actions = useMemo(() => rowActions(offered, planNow), [offered, planNow])
  const isLeaving = leaving !== null
  const leavingMs = leaving && leaving.slideMs + leaving.closeMs
  useLayoutEffect(() => {
    if (leavingMs !== null) catchMoves(leavingMs)
  }, [leavingMs])
  useLayoutEffect(() => {
    if (isLeaving) view.current?.measure((_x, _y, _width, measured) => setHeight(measured))
  }, [isLeaving])
  const row = swipe?.swiped?.id === id ? swipe.swiped : null
  const openMenu = (at: MenuPoint) => {
    swipe?.letGo()
    setMenuAt(at)
  }
  return (
    <View
      {...(actions.accessibilityActions?.length !== 0 && contextMenu(openMenu))}
      {...frame}
      ref={view}
      collapsable={false}
      onTouchStart={() => swipe?.touch(id, planNow())}
    >
      {menuAt && <SwipeMenu plan={planNow()} at={menuAt} onClose={() => setMenuAt(null)} />}
      <Animated.View
        pointerEvents={isLeaving ? "none" : "auto"}
        className="touch-pan-y overflow-hidden"
        style={
          leaving &&
          height !== null && {
            animationName: { from: { height }, to: { height: 0 } },
            animationDuration: leaving.closeMs,
            animationDelay: leaving.slideMs,
            animationFillMode: "both"
          }
        }
      >
        {swipe && row && !leaving && (
          <SwipeButtons
            plan={row.plan}
            offset={swipe.offset}
            listWidth={swipe.listWidth}
            onGone={() => swipe.close(0, id)}
            onPress={(action, at) => {
              action.onPress(at)
              swipe.close(450)
            }}
          />
        )}
        <Animated.View
          className={use(RowSurfaceContext)}
          style={[
            row && swipe?.slide,
            leaving && {
              animationName: { to: { transform: [{ translateX: -width }] } },
              animationDuration: leaving.slideMs,
              animationTimingFunction: "ease-out",
              animationFillMode: "forwards"
            }
          ]}
        >
          <RowActionsContext value={actions}>{children}</RowActionsContext>
        </Animated.View>
      </Animated.View>
    </View>
  )
}
