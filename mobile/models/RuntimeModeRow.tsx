import type { RuntimeMode } from "@quarnix/contracts/orchestration/turnInputs"
import { useState } from "react"
import { tick } from "../platform/screen/tick"
import { OptionPickerModal } from "../theme/pickers/OptionPickerModal"
import { LinkRow } from "../theme/views/rows/LinkRow"
import { RUNTIME_MODE_CHOICES } from "./runtimeModes"

const TITLE = "运行方式"

/** Says how much the agent does without asking, and leads to the choice. */
export function RuntimeModeRow({
  mode,
  onChange
}: {
  readonly mode: RuntimeMode
  readonly onChange: (mode: RuntimeMode) => void
}) {
  const [isOpen, setIsOpen] = useState(false)
  const choices = RUNTIME_MODE_CHOICES.map(({ mode: value, ...texts }) => ({ value, ...texts }))
  const choose = (value: string | number) => {
    const chosen = RUNTIME_MODE_CHOICES.find((choice) => choice.mode === value)
    if (chosen === undefined) return
    tick()
    onChange(chosen.mode)
  }
  return (
    <>
      <LinkRow
        label={TITLE}
        value={choices.find(({ value }) => value === mode)?.label}
        onPress={() => setIsOpen(true)}
      />
      <OptionPickerModal
        request={isOpen ? { title: TITLE, options: choices, selected: mode, onSelect: choose } : null}
        onClose={() => setIsOpen(false)}
      />
    </>
  )
}
