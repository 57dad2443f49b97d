import { modelDisplayLabel } from "../../composer/models/modelCatalog"
import { WORKBENCH_PROJECT_ID } from "../../thread-list/caseListEntries"

export const greetingForHour = (hour: number): string => {
  if (hour >= 5 && hour < 11) return "早上好"
  if (hour >= 11 && hour < 13) return "中午好"
  return hour >= 13 && hour < 18 ? "下午好" : "晚上好"
}

/** What a computer keeps outside of all cases is called after what is in it. */
export const WORKBENCH_DISPLAY_TITLE = "对话"

export const projectDisplayTitle = (
  project: { readonly id: string; readonly title: string } | null | undefined
): string => (project?.id === WORKBENCH_PROJECT_ID ? WORKBENCH_DISPLAY_TITLE : project?.title || "选择案件")

export const scopedEmptyConversationCopy = (projectId: string | null | undefined): string => {
  if (!projectId) return "还没有会话"
  return projectId === WORKBENCH_PROJECT_ID ? "还没有对话" : "这个案件还没有会话"
}

export const homeModelButtonLabel = ({
  isDefault,
  loading,
  model
}: {
  readonly model: { readonly id: string; readonly label: string } | null
  readonly isDefault: boolean
  readonly loading: boolean
}): string => {
  if (model === null) return loading ? "加载模型…" : "选择模型"
  return isDefault ? "默认" : modelDisplayLabel({ slug: model.id, name: model.label })
}
