import type { SymbolName } from "../../theme/icons/symbolIcons"

/** A scene of a lawyer's day. It changes what the composer offers, never what is sent. */
export interface ComposerMode {
  readonly key: ComposerModeKey
  readonly icon: SymbolName
  readonly name: string
  readonly placeholder: string
  readonly examples: readonly [string, string, string]
}

export type ComposerModeKey = "draft" | "analyze" | "cases" | "law" | "reply"

/** The scenes, in the order in which they are offered. */
export const COMPOSER_MODES: ReadonlyArray<ComposerMode> = [
  {
    key: "draft",
    icon: "pencil.line",
    name: "起草文书",
    placeholder: "说明要起草什么文书，以及当事人、事实和诉求",
    examples: [
      "买卖合同纠纷，对方拖欠货款 38 万元，起草民事起诉状",
      "催告对方在 15 日内支付工程尾款，逾期将提起诉讼",
      "针对原告主张的违约金过高，起草答辩意见"
    ]
  },
  {
    key: "analyze",
    icon: "scale.3d",
    name: "案情分析",
    placeholder: "描述案情，分析法律关系、请求权基础和主要风险",
    examples: [
      "员工入职 3 年未签书面合同，被口头辞退，能主张哪些赔偿",
      "软件外包项目验收不通过，甲方拒付尾款，我方是乙方",
      "小区高空坠物致车辆受损，找不到具体侵权人"
    ]
  },
  {
    key: "cases",
    icon: "magnifyingglass",
    name: "类案检索",
    placeholder: "描述案情要点，检索相近裁判并归纳裁判观点",
    examples: [
      "约定违约金为日万分之五，法院一般如何调整",
      "项目经理私刻公章签订采购合同，公司是否担责",
      "未支付竞业限制补偿金，竞业限制协议是否有效"
    ]
  },
  {
    key: "law",
    icon: "book.open",
    name: "法规解读",
    placeholder: "粘贴法条或描述问题，解读实务适用要点",
    examples: [
      "可得利益损失在实务中如何举证和计算",
      "2024 年新公司法下股东出资期限的过渡安排",
      "分期履行债务的诉讼时效从何时起算"
    ]
  },
  {
    key: "reply",
    icon: "message",
    name: "回复客户",
    placeholder: "粘贴客户的问题，拟一段专业而易懂的回复",
    examples: [
      "客户问案子为什么还没开庭，帮我解释立案到开庭的流程",
      "客户质疑律师费为何按标的比例收取",
      "客户追问打赢的把握有多大，如何专业地回应"
    ]
  }
]

export const composerModeByKey = (key: string | null): ComposerMode | null =>
  COMPOSER_MODES.find((mode) => mode.key === key) ?? null

const HOME_DEFAULT_PLACEHOLDER = "说说你的问题，或要办的事…"
const HOME_ATTACHMENT_PLACEHOLDER = "请说明希望如何处理这些附件…"

interface HomeComposer {
  readonly prompt: string
  readonly attachmentCount: number
}

export const resolveHomeComposerPlaceholder = ({
  attachmentCount,
  mode,
  prompt
}: HomeComposer & { readonly mode: ComposerModeKey | null }): string =>
  attachmentCount > 0 && prompt === ""
    ? HOME_ATTACHMENT_PLACEHOLDER
    : (composerModeByKey(mode)?.placeholder ?? HOME_DEFAULT_PLACEHOLDER)

/** The modes and their examples show only while the composer is empty. */
export const shouldShowHomePromptStrip = ({
  attachmentCount,
  commandPopoverOpen,
  prompt
}: HomeComposer & { readonly commandPopoverOpen: boolean }): boolean =>
  prompt.trim() === "" && attachmentCount === 0 && !commandPopoverOpen
