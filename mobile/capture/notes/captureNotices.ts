import type { VeskoraCaptureNoteResult } from "@quarnix/contracts/product/captureMethods"
import { isPhoneOffline } from "../../connection/away"

/** Once a note is on the phone. */
export const capturedNotice = ({
  inCase,
  online
}: {
  readonly online: boolean
  readonly inCase: boolean
}): string => {
  if (!online) return `记下了，${isPhoneOffline() ? "联网" : "电脑连上"}后归案`
  return inCase ? "记下了，存进这个案子的材料" : "记下了，律师助理在归到案子里"
}

/** Once a computer has it. */
export const filedNotice = (result: VeskoraCaptureNoteResult): string =>
  result.outcome === "filed" ? `随记归进了${result.projectTitle}` : "随记没认出案子，在律师助理里等你点"

/** Nothing was said: there are only punctuation marks. */
export const isBlankTranscript = (text: string): boolean => text.replace(/[\s，。、！？,.!?…]/g, "") === ""
