import { halfWidth } from "../../theme/text/halfWidth"
import { calculateScene } from "../calculateScene"
import { calculateExpression } from "../rules/expression"
import type { CalculationOutcome, CalculatorSceneDefinition, FormSectionSpec } from "../scene"

type ExpressionForm = { readonly expression: string }

const DEFAULT_EXPRESSION_FORM: ExpressionForm = { expression: "" }

const SUMMARY_LENGTH = 60

const SECTIONS: ReadonlyArray<FormSectionSpec> = [
  {
    title: "算式",
    fields: [
      {
        key: "expression",
        label: "算式",
        kind: "multiline",
        required: true,
        placeholder: "例如 12000*3+(5000-800)/2"
      }
    ]
  }
]

/** Replaces signs of other keyboards and calculators: "12000x3=" becomes "12000×3", and "5000–800" gets a plain minus. */
const plainSigns = (text: string): string =>
  halfWidth(text)
    .replace(/x/gi, "×")
    .replace(/[–—−]+/g, "-")
    .replaceAll("￥", "¥")
    .replace(/=\s*$/, "")

const calculate = (form: ExpressionForm): CalculationOutcome =>
  calculateScene(() => {
    const { result, formula } = calculateExpression(plainSigns(form.expression))
    return {
      primary: result,
      summary: form.expression.trim().slice(0, SUMMARY_LENGTH),
      steps: [formula],
      legalBasis: ["不适用；仅按用户输入的算式计算"],
      parameterVersion: "本地确定性有界解析器 · 不使用模型或网络"
    }
  })

export const expressionScene: CalculatorSceneDefinition<ExpressionForm> = {
  defaultForm: DEFAULT_EXPRESSION_FORM,
  formSections: () => SECTIONS,
  visibleFields: () => ["expression"],
  fieldHints: () => ({}),
  calculate,
  resultLabel: () => "结果"
}
