import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import type { OptionPickRequest } from "../../theme/pickers/OptionPickerModal"
import { AppText } from "../../theme/text/AppText"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { ROW_LINE } from "../../theme/views/rows/RowGroup"
import { ROW } from "../../theme/views/rows/rowParts"
import { selectedLabel } from "../resultText"
import type {
  CalculatorForm,
  CalculatorListKey,
  ListChange,
  ListColumnSpec,
  ListFieldSpec,
  ListItemView
} from "../scene"
import { LIST_SPECS, listItems } from "../sceneRegistry"
import { COMPACT_ROW, InputRow } from "./formRows"

interface ListFieldProps {
  readonly list: CalculatorListKey
  readonly rows: CalculatorForm[string] | undefined
  readonly onChange: (change: ListChange) => void
  readonly pickOption: (request: OptionPickRequest) => void
}

function ListColumn({
  column,
  value,
  pickOption,
  onChange
}: {
  readonly column: ListColumnSpec
  readonly value: string
  readonly pickOption: ListFieldProps["pickOption"]
  readonly onChange: (value: string) => void
}) {
  const { label } = column
  if (column.kind !== "select") {
    return (
      <InputRow
        compact
        label={label}
        kind={column.kind}
        value={value}
        placeholder={column.placeholder ?? (column.kind === "text" ? "必填" : "0")}
        onChangeText={onChange}
      />
    )
  }
  const { options } = column
  return (
    <LinkRow
      className={COMPACT_ROW}
      label={label}
      value={selectedLabel(options, value)}
      placeholder="选择"
      onPress={() =>
        pickOption({
          title: label,
          options,
          selected: value,
          onSelect: (chosen) => onChange(String(chosen))
        })
      }
    />
  )
}

function ListItem({
  spec: { key: list, itemLabel, fields },
  item: { id, values },
  position,
  pickOption,
  onChange
}: Omit<ListFieldProps, "list" | "rows"> & {
  readonly spec: ListFieldSpec
  readonly item: ListItemView
  readonly position: number
}) {
  const name = `${itemLabel} ${position}`
  return (
    <View className={`py-1 ${ROW_LINE}`}>
      <View className="flex-row items-center justify-between px-4 pt-2">
        <AppText className="font-orvel-medium text-sm text-foreground-muted">{name}</AppText>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`删除${name}`}
          hitSlop={10}
          onPress={() => onChange({ op: "remove", list, id })}
          className="h-6 w-6 items-center justify-center active:opacity-60"
        >
          <SymbolView name="xmark.circle.fill" size={20} tintColorClassName="accent-icon-subtle" />
        </Pressable>
      </View>
      {fields.map((column) => (
        <ListColumn
          key={column.key}
          column={column}
          value={values[column.key] ?? ""}
          pickOption={pickOption}
          onChange={(value) => onChange({ op: "update", list, id, field: column.key, value })}
        />
      ))}
    </View>
  )
}

/** The rows of a list, each with a field for every column, and a way to add one. */
export function ListField({ list, rows, ...actions }: ListFieldProps) {
  const spec = LIST_SPECS[list]
  const items = listItems(rows, list)
  return (
    <>
      {items.map((item, index) => (
        <ListItem key={item.id} spec={spec} item={item} position={index + 1} {...actions} />
      ))}
      <Pressable
        accessibilityRole="button"
        onPress={() => actions.onChange({ op: "add", list })}
        className={`${ROW} active:bg-subtle`}
      >
        <SymbolView name="plus" size={18} tintColorClassName="accent-icon" />
        <AppText className="shrink text-base">{spec.addLabel}</AppText>
      </Pressable>
    </>
  )
}
