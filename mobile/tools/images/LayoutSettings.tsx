import { type ReactNode, useState } from "react"
import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { AppTextInput } from "../../theme/text/AppTextInput"
import { ChoiceChips } from "../../theme/pickers/ChoiceChips"
import { OptionPickerModal } from "../../theme/pickers/OptionPickerModal"
import { SettingsSection } from "../../theme/views/SettingsSection"
import { ThemedSwitch } from "../../theme/views/ThemedSwitch"
import { type ImageSettings, PER_PAGE_MORE, withPerPage } from "./imageMaterials"
import { imageBatch } from "./imageProcessing"

function Row({
  children,
  hint,
  label
}: {
  readonly label: string
  readonly hint?: string | undefined
  readonly children: ReactNode
}) {
  return (
    <View className="min-h-14 flex-row flex-wrap items-center justify-between gap-x-4 gap-y-2 px-4 py-2">
      <View>
        <AppText className="text-lg">{label}</AppText>
        {hint && <AppText className="text-sm text-foreground-muted">{hint}</AppText>}
      </View>
      {children}
    </View>
  )
}

const FEW = [1, 2, 4] as const

export function LayoutSettings({ settings }: { readonly settings: ImageSettings }) {
  const [isChoosing, setIsChoosing] = useState(false)
  const { header, landscapePhotos, pageNumbers, perPage } = settings
  const set = (next: Partial<ImageSettings>) => imageBatch.change({ settings: { ...settings, ...next } })
  const setPerPage = (count: ImageSettings["perPage"]) => set(withPerPage(settings, count))
  const isFew = FEW.some((count) => count === perPage)
  return (
    <SettingsSection title="排版" card>
      <Row label="每页放几张">
        <ChoiceChips
          name="每页放几张"
          chosen={isFew ? `${perPage}` : "more"}
          choices={[
            ...FEW.map((count) => ({ value: `${count}`, label: `${count}` })),
            { value: "more", label: isFew ? "更多" : `${perPage} 张` }
          ]}
          onChoose={(value) => {
            const few = FEW.find((count) => `${count}` === value)
            if (few === undefined) setIsChoosing(true)
            else setPerPage(few)
          }}
        />
      </Row>
      <Row label="页码">
        <ThemedSwitch
          accessibilityLabel="页码"
          value={pageNumbers}
          onValueChange={(on) => set({ pageNumbers: on })}
        />
      </Row>
      <Row label="页眉" hint="可不填">
        <AppTextInput
          accessibilityLabel="页眉"
          placeholder="如：证据 3：微信记录"
          maxLength={60}
          value={header}
          onChangeText={(text) => set({ header: text })}
          className="min-w-48 flex-1 text-right"
        />
      </Row>
      <Row label="横拍用横版页" hint={perPage === 1 ? undefined : "每页 1 张时可开"}>
        <ThemedSwitch
          accessibilityLabel="横拍用横版页"
          disabled={perPage !== 1}
          value={landscapePhotos}
          onValueChange={(on) => set({ landscapePhotos: on })}
        />
      </Row>
      <OptionPickerModal
        request={
          isChoosing
            ? {
                title: "每页放几张",
                options: PER_PAGE_MORE.map((count) => ({ value: count, label: `每页 ${count} 张` })),
                selected: perPage,
                onSelect: (count) => setPerPage(count as ImageSettings["perPage"])
              }
            : null
        }
        onClose={() => setIsChoosing(false)}
      />
    </SettingsSection>
  )
}
