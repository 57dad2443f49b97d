import type { VeskoraAssistantDecision } from "@quarnix/contracts/product/assistantMethods"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { useEffect, useState } from "react"
import { keptValues } from "../../kept/keptValues"
import { showTopToast } from "../../theme/overlays/topToast"
import type { AssistantAskView } from "../rules/cardView"
import { joined } from "../rules/payload"

const LABELS: Readonly<Record<Exclude<VeskoraAssistantDecision, "undo">, string>> = {
  approve: "已确认执行（本地演示）",
  retry: "已重新发起（本地演示）",
  snooze: "已延后提醒（本地演示）",
  dismiss: "已忽略此卡（本地演示）"
}

/** The prefix of the keys under which choices on the samples are stored. */
export const SHOWCASE = "showcase"

const forgetChoices = () => keptValues.forget(SHOWCASE)

type Labels = Readonly<Record<string, string>>

const without = (labels: Labels, id: string): Labels =>
  Object.fromEntries(Object.entries(labels).filter(([each]) => each !== id))

const answerLabel = ({ options }: AssistantAskView, optionIds: ReadonlyArray<string>, text: string | null) =>
  joined([...optionIds.map((id) => options.find((option) => option.id === id)?.label ?? id), text?.trim()]) ||
  "已提交"

/** What was tried on the samples. It goes nowhere, and is forgotten with the screen. */
export const useShowcaseDecisions = () => {
  const [decided, setDecided] = useState<Labels>({})
  const [answered, setAnswered] = useState<Labels>({})
  useEffect(() => forgetChoices, [])
  return {
    decided,
    answered,
    isTouched: Object.keys({ ...decided, ...answered }).length > 0,
    reset: () => {
      setDecided({})
      setAnswered({})
      forgetChoices()
    },
    decide: async ({ id }: VeskoraAssistantCard, decision: VeskoraAssistantDecision) => {
      if (decision === "undo") {
        setDecided((labels) => without(labels, id))
        showTopToast("已撤销（本地演示）")
        return
      }
      setDecided((labels) => ({ ...labels, [id]: LABELS[decision] }))
      showTopToast(LABELS[decision])
    },
    answer: (id: string, ask: AssistantAskView, optionIds: ReadonlyArray<string>, text: string | null) => {
      const label = answerLabel(ask, optionIds, text)
      setAnswered((labels) => ({ ...labels, [id]: label }))
      showTopToast(`已答复：${label}`)
      return true
    },
    forgetAnswer: (id: string) => setAnswered((labels) => without(labels, id))
  }
}

export type ShowcaseDecisions = ReturnType<typeof useShowcaseDecisions>
