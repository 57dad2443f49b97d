import { showAlert } from "../../platform/screen/alerts"
import { toolErrorText } from "./toolErrorText"

export const tellToolFailure = (title: string, error: unknown): void =>
  showAlert(title, toolErrorText(error), [{ text: "知道了" }])
