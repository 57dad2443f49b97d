import { PER_PAGE_PRESETS } from "@quarnix/shared/image-pages/pageGeometry"
import { useState } from "react"
import type { ImageSettings } from "../../outbox/drafts/keptBatch"
import { ChoiceChips } from "../../theme/pickers/ChoiceChips"
import { OptionPickerModal } from "../../theme/pickers/OptionPickerModal"
import { AppTextInput } from "../../theme/text/AppTextInput"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { SwitchRow } from "../../theme/views/rows/SwitchRow"
import { ROW_FIELD, ValueRow } from "../../theme/views/rows/ValueRow"
import type { ImageBatch } from "./batch/imageBatch"
import { PER_PAGE_MORE, withPerPage } from "./imageMaterials"
import { useBatchState } from "./openBatches"

const FEW = [...PER_PAGE_PRESETS, 4] as const

export function LayoutSettings({ batch }: { readonly batch: ImageBatch }) {
  const { settings } = useBatchState(batch)
  const [isChoosing, setIsChoosing] = useState(false)
  const { header, landscapePhotos, pageNumbers, perPage } = settings
  const set = (next: Partial<ImageSettings>) =>
    batch.change({ settings: { ...batch.get().settings, ...next } })
  const setPerPage = (count: ImageSettings["perPage"]) => set(withPerPage(settings, count))
  const isFew = FEW.some((count) => count === perPage)
  return (
    <RowGroup title="排版">
      <ValueRow label="每页放几张">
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
      </ValueRow>
      <SwitchRow label="页码" value={pageNumbers} onValueChange={(on) => set({ pageNumbers: on })} />
      <ValueRow label="页眉" description="可不填">
        <AppTextInput
          accessibilityLabel="页眉"
          placeholder="如：证据 3：微信记录"
          maxLength={60}
          value={header}
          onChangeText={(text) => set({ header: text })}
          className={ROW_FIELD}
        />
      </ValueRow>
      <SwitchRow
        label="横拍用横版页"
        description={perPage === 1 ? undefined : "每页 1 张时可开"}
        disabled={perPage !== 1}
        value={landscapePhotos}
        onValueChange={(on) => set({ landscapePhotos: on })}
      />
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
    </RowGroup>
  )
}
