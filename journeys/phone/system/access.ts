import type { Phone } from "../phone.ts"
import { showDialog } from "./reactNativeModules.ts"

/** What an app may use only if its user wants it to. */
export type Guarded = "camera" | "microphone"

/** The system asks twice at most. After that the app can only be allowed in the settings. */
export type Access = "unasked" | "allowed" | "refused" | "refused for good"

const QUESTIONS: Readonly<Record<Guarded, string>> = {
  camera: "要允许“梧岚”拍摄照片和录制视频吗？",
  microphone: "要允许“梧岚”录音吗？"
}

const responseTo = (access: Access) => {
  const granted = access === "allowed"
  const status = granted ? "granted" : access === "unasked" ? "undetermined" : "denied"
  return { granted, status, canAskAgain: access !== "refused for good", expires: "never" }
}

/**
 * How the app's libraries ask for access. The request sends the app to the background, even if it was answered long ago.
 */
export const accessTo = (phone: Phone, what: Guarded) => {
  const ask = (before: Access) =>
    new Promise<Access>((resolve) =>
      showDialog(phone)(
        { title: QUESTIONS[what], buttonPositive: "仅在使用该应用时允许", buttonNegative: "不允许" },
        undefined,
        (_, button) => {
          if (button === -1) resolve("allowed")
          else resolve(before === "refused" ? "refused for good" : "refused")
        }
      )
    )
  return {
    get: async () => responseTo(phone.access[what]),
    request: async () => {
      const before = phone.access[what]
      phone.leave()
      if (before === "unasked" || before === "refused") phone.access[what] = await ask(before)
      // The app hears of the answer before it is in front again.
      setTimeout(phone.comeBack, 50)
      return responseTo(phone.access[what])
    }
  }
}
