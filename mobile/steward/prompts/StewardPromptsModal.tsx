import { useRef, useState } from "react"
import { titleBesideComputer } from "../../connection/caseNames"
import { useToday } from "../../theme/time/useNow"
import { askFromDesk, closeSheet } from "../desk/deskPresses"
import { type StewardDesk, useDesk } from "../desk/stewardDesk"
import { useDeskCase } from "../desk/useDeskCase"
import { SheetButton, StewardSheet } from "../sheets/StewardSheet"
import { PRACTICE_CATEGORY_COUNT, type PracticeCategory, type PracticePrompt } from "./practicePrompts"
import {
  fillPracticeTemplate,
  openedSlotValues,
  resolveSlotValues,
  type SlotValues
} from "./practiceTemplate"
import { PromptFields } from "./PromptFields"
import { PromptList } from "./PromptList"

interface OpenPrompt {
  readonly prompt: PracticePrompt
  readonly values: SlotValues
}

/** Requests that are ready but for a word or two. The category stays chosen while the sheet is closed. */
export function StewardPromptsModal({ desk }: { readonly desk: StewardDesk }) {
  const ofCase = useDeskCase(desk)
  // Without the name of the computer, which only this phone uses.
  const defaultCaseTitle = ofCase && titleBesideComputer(ofCase)
  const today = useToday()
  const [category, setCategory] = useState<PracticeCategory>("全部")
  const [open, setOpen] = useState<OpenPrompt | null>(null)
  const [isSending, setIsSending] = useState(false)
  /**
   * The prompt that is being sent. Null once the lawyer has left its page: the sheet then no longer closes when the prompt
   * arrives.
   */
  const awaited = useRef<OpenPrompt | null>(null)
  if (useDesk(desk, "sheet") !== "prompts") return null

  const leavePrompt = () => {
    awaited.current = null
    setOpen(null)
  }
  const close = () => {
    leavePrompt()
    closeSheet(desk)
  }
  const sheet = { closeLabel: "关闭提示词库", onClose: close }
  if (open === null) {
    return (
      <StewardSheet
        {...sheet}
        title="常办与提示词库"
        subtitle={`${PRACTICE_CATEGORY_COUNT} 类执业场景 · 填两字直接发给助理`}
      >
        <PromptList
          category={category}
          onSelectCategory={setCategory}
          onOpen={(prompt) => setOpen({ prompt, values: openedSlotValues(prompt, defaultCaseTitle) })}
        />
      </StewardSheet>
    )
  }

  const { prompt, values } = open
  const filled = resolveSlotValues(prompt, values, defaultCaseTitle, today)
  const text = fillPracticeTemplate(prompt.template, filled)
  const send = async () => {
    awaited.current = open
    setIsSending(true)
    const isSent = await askFromDesk(desk, text)
    setIsSending(false)
    if (isSent && awaited.current === open) close()
  }
  return (
    <StewardSheet
      {...sheet}
      title={prompt.badge}
      onBack={leavePrompt}
      footer={
        <SheetButton
          label={isSending ? "发送中…" : "发给律师助理"}
          disabled={isSending}
          onPress={() => void send()}
        />
      }
    >
      <PromptFields
        slots={prompt.slots}
        values={values}
        text={text}
        onChange={(key, value) => setOpen({ prompt, values: new Map(values).set(key, value) })}
      />
    </StewardSheet>
  )
}
