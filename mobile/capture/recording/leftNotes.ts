import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { captureObstacle } from "../../frame/capture/captureTargets"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"
import { sharing } from "../../platform/exchange/sharing"
import { showAlert } from "../../platform/screen/alerts"
import { UserFacingError, userFacingErrorText } from "../../theme/text/errorTexts"
import { noteTriedAgain, type QueuedCaptureNote } from "../notes/queuedNote"
import { removeQueuedNote, saveQueuedNote, soundOf } from "../notes/queuedNotes"
import { isComputerRemoved, runDrain } from "./captureDrain"

// What the lawyer does with a note that no computer would take.

const failing = (title: string) => (error: unknown) =>
  showAlert(title, userFacingErrorText(error, "请稍后再试。"))

export const listenTo = (note: QueuedCaptureNote, signal: AbortSignal): Promise<void> =>
  sharing.openFile({ path: soundOf(note), mimeType: note.mimeType }, signal)

export const tellUnplayable = failing("录音打不开")

const tryAgain = async (note: QueuedCaptureNote) => {
  const targets = appAtomRegistry.get(captureTargetsAtom)
  const isItsComputerHere = note.environmentId !== null && !isComputerRemoved(note)
  // The note forgets its case only for a computer that takes it now: its own may be paired again first.
  const needs = { connected: true, notes: true, voice: note.text === null }
  const obstacle = isItsComputerHere || note.projectId === null ? null : captureObstacle(targets, null, needs)
  if (obstacle !== null) throw new UserFacingError(obstacle)
  await saveQueuedNote(noteTriedAgain(note, isItsComputerHere))
  await runDrain()
}

export const askAboutNote = (note: QueuedCaptureNote): void =>
  showAlert("这条随记怎么处理？", "删除后录音找不回来。", [
    { text: "取消", style: "cancel" },
    {
      text: "删除",
      style: "destructive",
      onPress: () => void removeQueuedNote(note).catch(failing("没删掉"))
    },
    { text: "再试一次", onPress: () => void tryAgain(note).catch(failing("没能重试")) }
  ])
