import { type ComponentRef, type ReactNode, useCallback, useEffect, useRef, useState } from "react"
import { Pressable, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import Animated from "react-native-reanimated"
import { onBack } from "../../../platform/screen/backButton"
import { enterFocus } from "../../../platform/screen/focus"
import { appBlurTargetRef } from "../../glass/blurTarget"
import { GlassBackdrop } from "../../glass/GlassBackdrop"
import { SymbolView } from "../../icons/SymbolView"
import { joinClasses } from "../../joinClasses"
import { useWhenLeft } from "../../navigation/useWhenLeft"
import { OverlayPortal } from "../../overlays/OverlayPortal"
import { catchMovesBehind } from "../../presses/pressGuard"
import { useLateChange } from "../../presses/useLateChange"
import { AppText } from "../../text/AppText"
import { useKeyboardHeight } from "../useKeyboardHeight"
import {
  menuActionKey,
  type MenuActionItem,
  menuLevel,
  type MenuPressEvent,
  opensSubmenu
} from "./menuActions"
import { MENU_WIDTH, menuPlacement, type Rectangle } from "./menuPlacement"
import { MenuTrigger } from "./MenuTrigger"

export interface MenuProps {
  readonly actions: ReadonlyArray<MenuActionItem>
  readonly title?: string | undefined
  readonly onPressAction?: ((event: MenuPressEvent) => void) | undefined
  /** What screen readers call the trigger. */
  readonly accessibilityLabel?: string | undefined
  readonly className?: string | undefined
  readonly style?: StyleProp<ViewStyle>
}

const measure = (view: ComponentRef<typeof View> | null, found: (rectangle: Rectangle) => void) =>
  view?.measureInWindow((x, y, width, height) => found({ x, y, width, height }))

function MenuSymbol({ action }: { readonly action: MenuActionItem }) {
  if (opensSubmenu(action)) {
    return <SymbolView name="chevron.right" size={13} tintColorClassName="accent-icon-subtle" />
  }
  if (action.state === "on") return <SymbolView name="checkmark" size={15} tintColorClassName="accent-icon" />
  return action.image ? (
    <SymbolView
      name={action.image}
      size={15}
      tintColorClassName={action.attributes?.destructive ? "accent-danger-foreground" : "accent-icon"}
    />
  ) : null
}

function MenuEntry({ action, onPress }: { readonly action: MenuActionItem; readonly onPress: () => void }) {
  const { destructive = false, disabled = false } = action.attributes ?? {}
  return (
    <Pressable
      accessibilityRole="menuitem"
      {...(action.state && { "aria-checked": action.state === "on" })}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "min-h-11 flex-row items-center gap-2.5 px-3.5 py-2.5 active:bg-subtle",
        disabled && "opacity-45"
      )}
    >
      <View className="min-w-0 flex-1">
        <AppText className={joinClasses("font-orvel-bold text-sm", destructive && "text-danger-foreground")}>
          {action.title}
        </AppText>
        {action.subtitle ? (
          <AppText className="text-xs leading-snug text-foreground-muted">{action.subtitle}</AppText>
        ) : null}
      </View>
      <MenuSymbol action={action} />
    </Pressable>
  )
}

const PANEL = {
  position: "absolute",
  width: MENU_WIDTH,
  animationName: { from: { opacity: 0 } },
  animationDuration: 120
} as const

type OpenMenuProps = Pick<MenuProps, "actions" | "title" | "onPressAction"> & {
  /** The trigger in window coordinates. */
  readonly anchor: Rectangle
  /** Called when the window has another size, for example because the phone was turned: the trigger may then stand elsewhere. */
  readonly onResize?: () => void
  readonly onClose: () => void
}

/** One level of the menu, such as a submenu. Each takes the keyboard's focus when it opens. */
function MenuLevel({
  header,
  entries,
  onChoose
}: {
  readonly header: ReactNode
  readonly entries: ReadonlyArray<MenuActionItem>
  readonly onChoose: (action: MenuActionItem) => void
}) {
  const view = useRef<ComponentRef<typeof View>>(null)
  useEffect(() => (view.current ? enterFocus(view.current) : undefined), [])
  return (
    <View ref={view} accessibilityRole="menu" accessibilityViewIsModal>
      {header}
      {entries.map((action) => (
        <MenuEntry key={menuActionKey(action)} action={action} onPress={() => onChoose(action)} />
      ))}
    </View>
  )
}

function WayUp({ title, onPress }: { readonly title: string; readonly onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="menuitem"
      accessibilityLabel={`返回，${title}`}
      onPress={onPress}
      className="min-h-11 flex-row items-center gap-1.5 px-3.5 active:bg-subtle"
    >
      <SymbolView name="chevron.left" size={13} tintColorClassName="accent-icon-subtle" />
      <AppText className="min-w-0 flex-1 font-orvel-bold text-xs text-foreground-muted">{title}</AppText>
    </Pressable>
  )
}

function MenuTitle({ title }: { readonly title: string }) {
  return (
    <View className="border-b border-border px-3.5 py-2.5">
      <AppText className="text-center text-xs text-foreground-muted">{title}</AppText>
    </View>
  )
}

function MenuLayer({ anchor, actions, title, onPressAction, onResize, onClose }: OpenMenuProps) {
  const layerView = useRef<ComponentRef<typeof View>>(null)
  const [layer, setLayer] = useState<Rectangle | null>(null)
  const [path, setPath] = useState<ReadonlyArray<string>>([])
  const keyboardHeight = useKeyboardHeight()
  const { parent, entries } = menuLevel(actions, path)
  const inSubmenu = parent !== null
  // The entries are drawn once there is a place for them.
  useLateChange(layer)

  const goUp = useCallback(() => setPath((entered) => entered.slice(0, -1)), [])
  useEffect(
    () =>
      onBack(() => {
        if (inSubmenu) goUp()
        else onClose()
        return true
      }),
    [inSubmenu, goUp, onClose]
  )

  const choose = (action: MenuActionItem) => {
    if (opensSubmenu(action)) {
      setPath([...path, menuActionKey(action)])
      return
    }
    catchMovesBehind()
    onClose()
    if (action.id !== undefined) onPressAction?.({ nativeEvent: { event: action.id } })
  }

  const place =
    layer && menuPlacement({ ...anchor, x: anchor.x - layer.x, y: anchor.y - layer.y }, layer, keyboardHeight)
  return (
    <View
      ref={layerView}
      style={StyleSheet.absoluteFill}
      onLayout={() => {
        measure(layerView.current, setLayer)
        onResize?.()
      }}
    >
      <Pressable accessible={false} focusable={false} style={StyleSheet.absoluteFill} onPress={onClose} />
      {place && (
        <Animated.View style={[PANEL, place]}>
          <View className="shrink overflow-hidden rounded-xl border border-border shadow-lg">
            <GlassBackdrop blurTarget={appBlurTargetRef} veil={0.9} />
            <ScrollView
              bounces={false}
              showsVerticalScrollIndicator={false}
              keyboardShouldPersistTaps="always"
              className="shrink grow-0"
            >
              <MenuLevel
                key={path.length}
                header={
                  parent ? (
                    <WayUp title={parent.title} onPress={goUp} />
                  ) : (
                    title && <MenuTitle title={title} />
                  )
                }
                entries={entries}
                onChoose={choose}
              />
            </ScrollView>
          </View>
        </Animated.View>
      )}
    </View>
  )
}

/**
 * An open menu, for components that place it themselves. It closes with its screen: over the page of another client, to which a
 * link has led, it would still be about this one.
 */
export function OpenMenu(menu: OpenMenuProps) {
  useWhenLeft(menu.onClose)
  return (
    <OverlayPortal isModal>
      <MenuLayer {...menu} />
    </OverlayPortal>
  )
}

/**
 * A menu beside its trigger. The children are what the button that opens it looks like, or a function that gets `open` and
 * returns a trigger of its own.
 */
export function AndroidAnchoredMenu({
  children,
  accessibilityLabel,
  className,
  style,
  ...menu
}: MenuProps & { readonly children: ReactNode | ((open: () => void) => ReactNode) }) {
  const [trigger, setTrigger] = useState<ComponentRef<typeof View> | null>(null)
  const [anchor, setAnchor] = useState<Rectangle | null>(null)
  const open = () => measure(trigger, setAnchor)
  return (
    <>
      {typeof children === "function" ? (
        <View ref={setTrigger} collapsable={false} className={className ?? ""} style={style ?? null}>
          {children(open)}
        </View>
      ) : (
        <MenuTrigger
          ref={setTrigger}
          accessibilityLabel={accessibilityLabel}
          expanded={anchor !== null}
          onPress={open}
          className={className}
          style={style}
        >
          {children}
        </MenuTrigger>
      )}
      {anchor && <OpenMenu {...menu} anchor={anchor} onResize={open} onClose={() => setAnchor(null)} />}
    </>
  )
}
