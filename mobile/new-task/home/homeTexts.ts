import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"

export const greetingForHour = (hour: number): string => {
  if (hour >= 5 && hour < 11) return "早上好"
  if (hour >= 11 && hour < 13) return "中午好"
  return hour >= 13 && hour < 18 ? "下午好" : "晚上好"
}

/** The name of the project in which a computer keeps the conversations that belong to no case. */
const WORKBENCH_DISPLAY_TITLE = "对话"

export const projectDisplayTitle = (
  project: { readonly id: string; readonly title: string } | null | undefined
): string => (project?.id === WORKBENCH_PROJECT_ID ? WORKBENCH_DISPLAY_TITLE : project?.title || "选择案件")
