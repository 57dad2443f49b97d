import { useState } from "react"
import { View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { SettingsSection } from "../../theme/views/SettingsSection"
import { formatDateDisplay } from "../../theme/pickers/calendarDate"
import { DatePickerModal, type DatePickRequest } from "../../theme/pickers/DatePickerModal"
import { OptionPickerModal, type OptionPickRequest } from "../../theme/pickers/OptionPickerModal"
import { selectedLabel } from "../resultText"
import type { CalculatorForm, CalculatorSceneId, FieldValue, FormFieldSpec } from "../scene"
import { changeField, changeList, hintsFor, hintsForField, visibleSections } from "../sceneRegistry"
import { ChoiceRow, HintLines, InputRow, MultilineRow, SwitchRow } from "./formRows"
import { ListField } from "./ListField"

interface SceneFormProps {
  readonly scene: CalculatorSceneId
  readonly form: CalculatorForm
  /** Gets each edit as a function, to be applied to the form as it is by then. */
  readonly onChange: (edit: (form: CalculatorForm) => CalculatorForm) => void
}

interface FieldProps extends SceneFormProps {
  readonly field: FormFieldSpec
  readonly pickOption: (request: OptionPickRequest) => void
  readonly pickDate: (request: DatePickRequest) => void
}

function Field({ scene, form, field, onChange, pickOption, pickDate }: FieldProps) {
  const { key, label, placeholder, sub, unit } = field
  const value = form[key]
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
        <ChoiceRow
          label={label}
          sub={sub}
          value={formatDateDisplay(text)}
          valueLines={1}
          placeholder="选择日期"
          onPress={() => pickDate({ title: label, value: text, onSelect: change })}
        />
      )
    case "select": {
      const { options } = field
      return (
        <ChoiceRow
          label={label}
          sub={sub}
          value={selectedLabel(options, value)}
          placeholder="选择"
          onPress={() => pickOption({ title: label, options, selected: value, onSelect: change })}
        />
      )
    }
    case "switch":
      return <SwitchRow label={label} sub={sub} value={value === true} onValueChange={change} />
    case "list":
      return (
        <ListField
          list={field.list}
          form={form}
          pickOption={pickOption}
          onChange={(listChange) => onChange((current) => changeList(current, listChange))}
        />
      )
  }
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
            <SettingsSection title={title} card>
              {fields.map((field, index) => (
                <View key={field.key} className={joinClasses(index > 0 && "border-t border-border-subtle")}>
                  <Field
                    scene={scene}
                    form={form}
                    field={field}
                    onChange={onChange}
                    pickOption={pickOption}
                    pickDate={pickDate}
                  />
                  <HintLines hints={hintsForField(field, hints)} />
                </View>
              ))}
            </SettingsSection>
            {footer && <AppText className="px-2 text-sm text-foreground-muted">{footer.text}</AppText>}
          </View>
        )
      })}
      <OptionPickerModal request={optionRequest} onClose={() => pickOption(null)} />
      <DatePickerModal request={dateRequest} onClose={() => pickDate(null)} />
    </View>
  )
}
