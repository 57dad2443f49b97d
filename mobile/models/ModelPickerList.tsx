import { type ReactElement, type ReactNode, useState } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../theme/icons/SymbolView"
import { joinClasses } from "../theme/joinClasses"
import { useComposerSheetScrollReporter } from "../theme/overlays/ComposerSheetScrollView"
import { AppText } from "../theme/text/AppText"
import { ListNote } from "../theme/views/ListNote"
import { LongList } from "../theme/views/LongList"
import { Rows } from "../theme/views/rows/RowGroup"
import { SearchField } from "../theme/views/SearchField"
import {
  buildModelPickerCatalog,
  type ModelPickerCatalogInput,
  type ModelPickerCatalogRow,
  type ModelPickerProviderSection
} from "./modelPickerCatalog"
import { ModelRow } from "./ModelRow"
import type { ModelOption } from "./modelSelection"
import { ProviderIcon } from "./ProviderIcon"

interface ProviderHeaderProps {
  readonly section: ModelPickerProviderSection
  readonly onToggle: () => void
}

function ProviderHeader({ onToggle, section }: ProviderHeaderProps) {
  const { collapsed, collapsible, driver, label, modelCount } = section
  const name = (
    <>
      <ProviderIcon driver={driver} size={15} />
      <AppText className="flex-1 text-sm text-foreground-muted">{label}</AppText>
    </>
  )
  if (!collapsible) {
    return (
      <View accessibilityRole="header" className="min-h-11 flex-row items-center gap-2 px-4 pt-3">
        {name}
      </View>
    )
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${label}，${modelCount} 个模型`}
      aria-expanded={!collapsed}
      onPress={onToggle}
      className="min-h-11 flex-row items-center gap-2 px-4 pt-3 active:opacity-70"
    >
      {name}
      {collapsed && <AppText className="text-sm text-foreground-muted">{modelCount}</AppText>}
      <SymbolView
        name={collapsed ? "chevron.down" : "chevron.up"}
        size={12}
        tintColorClassName="accent-icon-muted"
      />
    </Pressable>
  )
}

export const ModelSearchField = (search: {
  readonly value: string
  readonly onChange: (text: string) => void
}) => (
  <View className="flex-row">
    <SearchField {...search} label="查找模型" />
  </View>
)

/** There can be hundreds of models, of which only those in sight are drawn: each brings along its part of their card. */
function PartOfCard({
  children,
  isFirst,
  isLast
}: {
  readonly isFirst: boolean
  readonly isLast: boolean
  readonly children: ReactNode
}) {
  return (
    <View
      className={joinClasses(
        "overflow-hidden bg-card",
        isFirst && "rounded-t-[24px]",
        isLast && "rounded-b-[24px]"
      )}
    >
      {isFirst ? <Rows>{children}</Rows> : children}
    </View>
  )
}

const EMPTY = { kind: "empty", key: "empty" } as const

const toggled = (keys: ReadonlySet<string>, key: string): ReadonlySet<string> => {
  const next = new Set(keys)
  if (!next.delete(key)) next.add(key)
  return next
}

interface ModelPickerListProps extends Omit<ModelPickerCatalogInput, "providerExpansionOverrides"> {
  readonly onPressModel: (option: ModelOption) => void
  /** Stands below the last model and scrolls with the list. */
  readonly footer?: ReactElement | undefined
}

/** All models of a computer, by agent. */
export function ModelPickerList({
  appliedKey,
  displayedKey = appliedKey,
  footer,
  onPressModel,
  providerGroups,
  searchQuery,
  showLegacy = false
}: ModelPickerListProps) {
  const scrolling = useComposerSheetScrollReporter()
  const [overrides, setOverrides] = useState<ReadonlySet<string>>(new Set<string>())
  const rows = buildModelPickerCatalog({
    appliedKey,
    displayedKey,
    providerExpansionOverrides: overrides,
    providerGroups,
    searchQuery,
    showLegacy
  })
  return (
    <LongList<ModelPickerCatalogRow | typeof EMPTY>
      {...scrolling}
      data={rows.length === 0 ? [EMPTY] : rows}
      keyExtractor={({ key }) => key}
      {...(footer && { ListFooterComponent: footer })}
      renderItem={({ item: row }) => {
        switch (row.kind) {
          case "provider":
            return (
              <ProviderHeader
                section={row.section}
                onToggle={() => setOverrides((keys) => toggled(keys, row.section.key))}
              />
            )
          case "model":
            return (
              <PartOfCard {...row}>
                <ModelRow
                  option={row.option}
                  selected={row.option.key === displayedKey}
                  onPress={() => onPressModel(row.option)}
                />
              </PartOfCard>
            )
          case "empty":
            return <ListNote text={searchQuery.trim() === "" ? "暂无可用模型" : "没有匹配的模型"} />
        }
      }}
    />
  )
}
