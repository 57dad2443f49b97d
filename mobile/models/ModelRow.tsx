import { AppText } from "../theme/text/AppText"
import { ModelChoiceRow, type ModelChoiceRowProps } from "./ModelChoiceRow"
import { modelTexts } from "./modelPickerCatalog"
import type { ModelOption } from "./modelSelection"

const Badge = ({ label }: { readonly label: string }) => (
  <AppText className="rounded-full bg-subtle px-2 text-2xs text-foreground-muted">{label}</AppText>
)

interface ModelRowProps extends Pick<ModelChoiceRowProps, "onPress" | "selected"> {
  readonly option: ModelOption
}

/** A model as a computer offers it. */
export function ModelRow({ option, ...row }: ModelRowProps) {
  const { description, label } = modelTexts(option)
  const { isDefault, isLegacy, isUnavailable = false, origin = "", selection } = option
  return (
    <ModelChoiceRow
      {...row}
      model={{ slug: selection.model, label }}
      notes={[description, origin, isUnavailable ? "当前电脑不可用" : ""].filter((text) => text !== "")}
      badges={
        <>
          {isDefault && <Badge label="默认" />}
          {isLegacy && <Badge label="旧版" />}
        </>
      }
      disabled={isUnavailable}
    />
  )
}
