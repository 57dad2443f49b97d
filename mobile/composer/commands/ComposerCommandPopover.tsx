import { type ComponentRef, type ReactNode, type RefObject, useEffect, useRef } from "react"
import { Pressable, View } from "react-native"
import { FileEntryIcon } from "../../markdown/links/FileEntryIcon"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { ROW_LINE, Rows } from "../../theme/views/rows/RowGroup"
import { useIsFlat } from "../../theme/views/useIsFlat"
import type { ComposerCommandItem } from "./commandItems"
import type { ComposerTrigger } from "./composerTrigger"
import { OverhangingScrollView } from "./OverhangingScrollView"
import { resolveProviderSkillSourceKind, type SkillSourceKind } from "./providerSkills"
import { useRoomAbove } from "./useRoomAbove"

type TriggerKind = ComposerTrigger["kind"]

const TEXTS: Readonly<Record<TriggerKind, { title?: string; loading: string; empty: string }>> = {
  "slash-command": { title: "命令", loading: "正在加载…", empty: "没有匹配的命令。" },
  skill: { title: "技能", loading: "正在加载…", empty: "未找到技能。" },
  path: { title: "文件", loading: "正在搜索文件…", empty: "没有匹配的文件或文件夹。" },
  "slash-model": { loading: "正在加载…", empty: "没有结果。" }
}

const SOURCE_SYMBOLS: Readonly<Record<SkillSourceKind, SymbolName>> = {
  app: "square.grid.2x2",
  repo: "folder",
  project: "folder",
  personal: "person.crop.circle",
  system: "gearshape",
  other: "cube"
}

function ItemIcon({ item }: { readonly item: ComposerCommandItem }) {
  if (item.type === "path") return <FileEntryIcon path={item.path} kind={item.kind} size={16} />
  const name = item.type === "skill" ? SOURCE_SYMBOLS[resolveProviderSkillSourceKind(item.skill)] : "terminal"
  return <SymbolView name={name} size={16} tintColorClassName="accent-icon-muted" />
}

/** The "/" menu also lists commands, so it writes a skill as "skill:name". */
const itemLabel = (item: ComposerCommandItem, triggerKind: TriggerKind): ReactNode =>
  item.type === "skill" && triggerKind === "slash-command" ? (
    <>
      <AppText className="text-foreground-muted">skill:</AppText>
      {item.skill.name}
    </>
  ) : (
    item.label
  )

const MAX_HEIGHT = 180

interface ComposerCommandPopoverProps {
  readonly triggerKind: TriggerKind
  readonly items: ReadonlyArray<ComposerCommandItem>
  /** The entry that the arrow keys have reached. */
  readonly markedId: string | null
  readonly isLoading: boolean
  readonly onSelect: (item: ComposerCommandItem) => void
}

/** The menu that "/", "$" or "@" opens. */
export function ComposerCommandPopover({
  isLoading,
  items,
  markedId,
  onSelect,
  triggerKind
}: ComposerCommandPopoverProps) {
  const { empty, loading, title } = TEXTS[triggerKind]
  const scroll = useRef<ComponentRef<typeof OverhangingScrollView>>(null)
  const list = useRef<ComponentRef<typeof View>>(null)
  const marked = useRef<ComponentRef<typeof View>>(null)
  useEffect(() => {
    if (markedId === null || list.current === null || marked.current === null) return
    const { height, top } = marked.current.getBoundingClientRect()
    const y = top - list.current.getBoundingClientRect().top
    scroll.current?.scrollTo({ y: y - (MAX_HEIGHT - height) / 2, animated: false })
  }, [markedId])
  return (
    <GlassSurface className="shrink" fallbackClassName="bg-card" style={{ borderRadius: 16 }}>
      {title !== undefined && (
        <AppText accessibilityRole="header" className="px-4 pt-3 pb-1 text-xs text-foreground-muted">
          {title}
        </AppText>
      )}
      {items.length === 0 ? (
        <AppText className="px-4 py-3 text-sm text-foreground-muted">{isLoading ? loading : empty}</AppText>
      ) : (
        <OverhangingScrollView
          ref={scroll}
          className="shrink"
          style={{ maxHeight: MAX_HEIGHT }}
          showsVerticalScrollIndicator={false}
          keyboardShouldPersistTaps="always"
        >
          <View ref={list}>
            <Rows>
              {items.map((item) => (
                <Pressable
                  key={item.id}
                  ref={item.id === markedId ? marked : undefined}
                  aria-current={item.id === markedId || undefined}
                  accessibilityRole="button"
                  accessibilityLabel={[item.label, item.description].filter((text) => text !== "").join("，")}
                  onPress={() => onSelect(item)}
                  className={joinClasses(
                    `min-h-11 flex-row items-center gap-3 px-4 py-2 active:bg-subtle ${ROW_LINE}`,
                    item.id === markedId && "bg-subtle"
                  )}
                >
                  <ItemIcon item={item} />
                  <View className="shrink">
                    <AppText numberOfLines={1} className="text-sm">
                      {itemLabel(item, triggerKind)}
                    </AppText>
                    {item.description !== "" && (
                      <AppText numberOfLines={1} className="text-xs text-foreground-muted">
                        {item.description}
                      </AppText>
                    )}
                  </View>
                </Pressable>
              ))}
            </Rows>
          </View>
        </OverhangingScrollView>
      )}
    </GlassSurface>
  )
}

/** More than the composer's own elevation. Otherwise Android draws the composer over the menu, whatever their order is. */
const ELEVATION = 13

interface CommandsAboveProps extends ComposerCommandPopoverProps {
  readonly composer: RefObject<ComponentRef<typeof View> | null>
}

/**
 * Hangs out of the composer, over the conversation and below the header. Where the keyboard leaves no room for that, it lies
 * beside the text, over the buttons.
 */
export function CommandsAbove({ composer, ...popover }: CommandsAboveProps) {
  const place = useIsFlat() ? "right-0 bottom-0 w-1/2" : "inset-x-0 bottom-full pb-2"
  return (
    <View
      className={`absolute z-10 ${place}`}
      style={{ maxHeight: useRoomAbove(composer), elevation: ELEVATION }}
    >
      <ComposerCommandPopover {...popover} />
    </View>
  )
}
