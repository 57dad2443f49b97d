import type { SymbolName } from "../theme/icons/symbolIcons"

interface ToolRecord {
  readonly key: string
  readonly title: string
  readonly description: string
  readonly symbol: SymbolName
  /** Where the tool can be used: here, only on the computer, or nowhere yet. */
  readonly availability: "available" | "desktop" | "planned"
}

interface FeaturedToolRecord extends ToolRecord {
  /** Stands under the title of the tool's tile. */
  readonly subtitleLines: readonly [string, string]
  readonly cardStyle: "ink" | "surface"
}

/** The two tools that a lawyer reaches for most. */
export const FEATURED_TOOLS = [
  {
    key: "image",
    title: "拍卷转 PDF",
    description: "自动裁边、排页，存进案子",
    subtitleLines: ["自动裁边、排页", "存进案子"],
    cardStyle: "ink",
    symbol: "camera",
    availability: "available"
  },
  {
    key: "contract-review",
    title: "合同快审",
    description: "微信文件导入或拍照，快速识别风险与改法",
    subtitleLines: ["微信文件导入或拍照", "快速识别风险与改法"],
    cardStyle: "surface",
    symbol: "doc.text.magnifyingglass",
    availability: "available"
  }
] as const satisfies ReadonlyArray<FeaturedToolRecord>

export const GRID_TOOLS = [
  {
    key: "voice-memo",
    title: "录音转纪要",
    description: "会见接待、庭后复盘语音转结构化待办",
    symbol: "mic",
    availability: "planned"
  },
  {
    key: "evidence",
    title: "证据管理",
    description: "整理证据目录、质证意见与页码编排",
    symbol: "tray.2",
    availability: "desktop"
  },
  {
    key: "redaction",
    title: "数据脱敏",
    description: "批量遮盖当事人隐私、账号与证件信息",
    symbol: "shield",
    availability: "desktop"
  },
  {
    key: "import-wechat",
    title: "导微信文件",
    description: "微信文件导入，快速识别风险与改法",
    symbol: "bubble.left.and.bubble.right",
    availability: "available"
  },
  {
    key: "image-extract",
    title: "图片提取",
    description: "从卷宗和扫描件里批量提取文字与表格",
    symbol: "photo",
    availability: "desktop"
  },
  {
    key: "video-extract",
    title: "视频提取",
    description: "提取庭审与取证视频中的字幕和关键片段",
    symbol: "video",
    availability: "desktop"
  },
  {
    key: "calculator",
    title: "法律计算器",
    description: "诉讼费、LPR迟延利息、劳动赔偿、审限期间",
    symbol: "function",
    availability: "available"
  },
  {
    key: "conflict-check",
    title: "利冲初筛",
    description: "随手记当事人线索，自动比对在办库利冲",
    symbol: "person.crop.circle.badge.magnifyingglass",
    availability: "planned"
  }
] as const satisfies ReadonlyArray<ToolRecord>

const ALL_TOOLS = [...FEATURED_TOOLS, ...GRID_TOOLS]

/** The keys under which uses of the tools are remembered. */
export type ToolKey = (typeof ALL_TOOLS)[number]["key"]

export interface ToolDefinition extends ToolRecord {
  readonly key: ToolKey
}

export interface FeaturedTool extends FeaturedToolRecord {
  readonly key: ToolKey
}

export const isToolKey = (value: unknown): value is ToolKey => ALL_TOOLS.some(({ key }) => key === value)

export const toolByKey = (wanted: string): ToolDefinition | undefined =>
  ALL_TOOLS.find(({ key }) => key === wanted)

/** The alert for a press on a tool that does not open here. Null for one that does. */
export const toolRefusal = ({
  availability,
  title
}: Pick<ToolDefinition, "availability" | "title">): {
  readonly title: string
  readonly message: string
} | null => {
  if (availability === "available") return null
  return availability === "desktop"
    ? { title: "在电脑上用", message: "这个工具要在电脑上的梧岚里打开。" }
    : { title, message: "已立项排入后续批次交付，敬请期待。" }
}
