import { useState } from "react"
import { View } from "react-native"
import { DatePickerModal, type DatePickRequest } from "../../theme/pickers/DatePickerModal"
import { OptionPickerModal, type OptionPickRequest } from "../../theme/pickers/OptionPickerModal"
import { AppText } from "../../theme/text/AppText"
import { formatDateDisplay } from "../../theme/time/calendarDate"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { SwitchRow } from "../../theme/views/rows/SwitchRow"
import { selectedLabel } from "../resultText"
import type { CalculatorForm, CalculatorSceneId, FieldHints, FieldValue, FormFieldSpec } from "../scene"
import { changeField, changeList, hintsFor, hintsForField, visibleSections } from "../sceneRegistry"
import { HintLines, InputRow, MultilineRow } from "./formRows"
import { ListField } from "./ListField"

interface SceneFormProps {
  readonly scene: CalculatorSceneId
  readonly form: CalculatorForm
  /** Gets each edit as a function, to be applied to the form as it is by then. */
  readonly onChange: (edit: (form: CalculatorForm) => CalculatorForm) => void
}

interface FieldProps extends Pick<SceneFormProps, "onChange" | "scene"> {
  readonly field: FormFieldSpec
  readonly value: CalculatorForm[string] | undefined
  readonly pickOption: (request: OptionPickRequest) => void
  readonly pickDate: (request: DatePickRequest) => void
}

function Field({ scene, field, value, onChange, pickOption, pickDate }: FieldProps) {
  const { key, label, placeholder, sub, unit } = field
  const text = value === undefined || typeof value === "object" ? "" : String(value)
  const change = (next: FieldValue) => onChange((current) => changeField(scene, current, key, next))

  switch (field.kind) {
    case "money":
    case "decimal":
    case "integer":
      return (
        <InputRow
          label={label}
          sub={sub}
          kind={field.kind}
          unit={unit}
          value={text}
          placeholder={placeholder}
          onChangeText={change}
        />
      )
    case "multiline":
      return <MultilineRow label={label} value={text} placeholder={placeholder} onChangeText={change} />
    case "date":
      return (
        <LinkRow
          label={label}
          description={sub}
          value={formatDateDisplay(text)}
          valueLines={1}
          placeholder="选择日期"
          onPress={() => pickDate({ title: label, value: text, onSelect: change })}
        />
      )
    case "select": {
      const { options } = field
      return (
        <LinkRow
          label={label}
          description={sub}
          value={selectedLabel(options, value)}
          placeholder="选择"
          onPress={() => pickOption({ title: label, options, selected: value, onSelect: change })}
        />
      )
    }
    case "switch":
      return <SwitchRow label={label} description={sub} value={value === true} onValueChange={change} />
    case "list":
      return (
        <ListField
          list={field.list}
          rows={value}
          pickOption={pickOption}
          onChange={(listChange) => onChange((current) => changeList(current, listChange))}
        />
      )
  }
}

interface RowProps extends FieldProps {
  readonly hints: FieldHints
}

function Row({ field, hints, onChange, pickDate, pickOption, scene, value }: RowProps) {
  const own = hintsForField(field, hints)
  return (
    <View>
      <Field {...{ scene, field, value, onChange, pickOption, pickDate }} />
      {own.length > 0 && <HintLines hints={own} />}
    </View>
  )
}

/** The fields of a scene that matter for what is filled in so far. */
export function SceneForm({ scene, form, onChange }: SceneFormProps) {
  const [optionRequest, pickOption] = useState<OptionPickRequest | null>(null)
  const [dateRequest, pickDate] = useState<DatePickRequest | null>(null)
  const hints = hintsFor(scene, form)
  return (
    <View className="gap-6">
      {visibleSections(scene, form).map(({ title, fields, footerHintKey }) => {
        const footer = footerHintKey === undefined ? undefined : hints[footerHintKey]
        return (
          <View key={title} className="gap-2">
            <RowGroup title={title}>
              {fields.map((field) => (
                <Row
                  key={field.key}
                  scene={scene}
                  field={field}
                  value={form[field.kind === "list" ? field.list : field.key]}
                  hints={hints}
                  onChange={onChange}
                  pickOption={pickOption}
                  pickDate={pickDate}
                />
              ))}
            </RowGroup>
            {footer && <AppText className="px-2 text-sm text-foreground-muted">{footer.text}</AppText>}
          </View>
        )
      })}
      <OptionPickerModal request={optionRequest} onClose={() => pickOption(null)} />
      <DatePickerModal request={dateRequest} onClose={() => pickDate(null)} />
    </View>
  )
}
