import type { VeskoraCaptureNoteResult } from "@quarnix/contracts/product/captureMethods"
import { isPhoneOffline } from "../../connection/away"
import type { QueuedCaptureNote } from "./queuedNote"

/**
 * The notice after a note was saved on the phone. `elsewhere` is the name of the note's case if the lawyer has left its page while
 * she was speaking, perhaps for another client's, where "这个案子" would be that one.
 */
export const capturedNotice = ({
  elsewhere,
  inCase,
  online
}: {
  readonly online: boolean
  readonly inCase: boolean
  readonly elsewhere: string | null
}): string => {
  if (!online) return `记下了，${isPhoneOffline() ? "联网" : "电脑连上"}后归案`
  if (!inCase) return "记下了，律师助理在归到案子里"
  return `记下了，存进${elsewhere === null ? "这个案子" : `「${elsewhere}」`}的材料`
}

/** The notice after a computer has filed a note. */
export const filedNotice = (result: VeskoraCaptureNoteResult, isCutOff: boolean): string =>
  (result.outcome === "filed" ? `随记归进了${result.projectTitle}` : "随记没认出案子，在律师助理里等你点") +
  (isCutOff ? "，结尾可能不全" : "")

/** Added to the text of a note whose end may be missing: what reads "三月" may have been "三月十五日". */
export const CUT_OFF_REMARK = "（录音结尾可能不全）"

/** The notice after a sudden end of the app. Speech with a `problem` was not meant as a note, and is sent nowhere. */
export const recoveredNotice = ({ problem }: QueuedCaptureNote): string =>
  problem === null ? "上次没录完的随记留下了，结尾可能不全" : "上次说的话留在「我的」里，结尾可能不全"

/** Nothing was said: there are only punctuation marks. */
export const isBlankTranscript = (text: string): boolean => text.replace(/[\s，。、！？,.!?…]/g, "") === ""
