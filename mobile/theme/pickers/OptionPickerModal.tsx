import { Pressable, ScrollView, useWindowDimensions, View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../icons/SymbolView"
import { joinClasses } from "../joinClasses"
import { DialogWindow } from "../overlays/DialogWindow"
import { AppText } from "../text/AppText"
import { Rows } from "../views/rows/RowGroup"
import { ROW } from "../views/rows/rowParts"
import { chosenState } from "./chosenState"

export interface OptionPickRequest {
  readonly title: string
  readonly options: ReadonlyArray<{
    readonly value: string | number
    readonly label: string
    readonly description?: string
  }>
  /** The value chosen so far, as a number or as its text. */
  readonly selected: unknown
  readonly onSelect: (value: string | number) => void
}

interface PickerProps<Request> {
  readonly request: Request
  readonly onClose: () => void
}

function OptionPicker({ request, onClose }: PickerProps<OptionPickRequest>) {
  const { height } = useWindowDimensions()
  const { bottom } = useSafeAreaInsets()
  return (
    <DialogWindow isSheet backdropLabel="关闭选择" onBack={onClose} className="pb-0">
      <AppText accessibilityRole="header" className="px-5 pb-3 font-orvel-bold text-lg">
        {request.title}
      </AppText>
      <ScrollView style={{ maxHeight: height * 0.6 }}>
        <Rows>
          {request.options.map(({ value, label, description }) => {
            const selected = String(value) === String(request.selected)
            return (
              <Pressable
                key={value}
                accessibilityRole="button"
                {...chosenState(selected)}
                onPress={() => {
                  request.onSelect(value)
                  onClose()
                }}
                className={joinClasses(ROW, "px-5 active:bg-subtle")}
              >
                <View className="flex-1 gap-0.5">
                  <AppText className={joinClasses("text-base", selected && "font-orvel-medium")}>
                    {label}
                  </AppText>
                  {description && <AppText className="text-sm text-foreground-muted">{description}</AppText>}
                </View>
                {selected && <SymbolView name="checkmark" size={18} tintColorClassName="accent-icon" />}
              </Pressable>
            )
          })}
        </Rows>
      </ScrollView>
      <View style={{ height: Math.max(bottom, 12) }} />
    </DialogWindow>
  )
}

/** Shows a list of choices at the foot of the screen, as long as there is a request. */
export function OptionPickerModal({ request, onClose }: PickerProps<OptionPickRequest | null>) {
  return request && <OptionPicker request={request} onClose={onClose} />
}
