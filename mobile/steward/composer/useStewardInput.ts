import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect } from "react"
import {
  type AttachingDraft,
  attachFiles,
  attachMedia,
  attachPasted
} from "../../composer/attachments/attachToDraft"
import { giveUpPicking } from "../../composer/attachments/pickInto"
import { serverEnvironment } from "../../connection/environmentServers"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { removeComposerDraftAttachment, setComposerDraftText } from "../../outbox/drafts/draftOperations"
import { pastedPictures } from "../../platform/exchange/pastedPictures"
import { showAlert } from "../../platform/screen/alerts"
import { reachOf } from "../data/stewardReach"
import { askFromDesk } from "../desk/deskPresses"
import { type StewardDesk, useDesk } from "../desk/stewardDesk"
import { clearSentStewardDraft } from "../drafts/clearSentDraft"
import { takeEarlierDrafts } from "../drafts/earlierDrafts"
import { stewardDraftKey } from "../drafts/stewardDraft"
import { useInputAttachments } from "./inputAttachments"

const CAMERA = {
  whyCamera: "允许使用相机后即可拍照传给电脑自动提取日期与要点。",
  failureTitle: "拍照未完成"
}

/**
 * Adds to what is being written to a steward about one case, or about none. That stays as it is, with the blanks at its ends:
 * while a word is being composed, the field in a browser takes only what is added behind that word.
 */
export const addSpokenText = (environmentId: string, projectId: string | null, spoken: string): void => {
  const key = stewardDraftKey(environmentId, projectId)
  const written = getComposerDraftSnapshot(key).text
  const gap = /\s$/.test(written) ? "" : " "
  setComposerDraftText(key, written.trim() === "" ? spoken : written + gap + spoken)
}

export type StewardInput = ReturnType<typeof useStewardInput>

/** What is being written to a steward about one case, or about none. Each has a draft of its own, which is never lost. */
export const useStewardInput = (desk: StewardDesk) => {
  const { environmentId } = desk
  // Another page shows what the lawyer returns to when she presses the field there.
  const place = useDesk(desk, "tab") === "chat" ? "project" : "begunFor"
  const projectId = useDesk(desk, place)?.id ?? null
  const key = stewardDraftKey(environmentId, projectId)
  const draft = useAtomValue(composerDraftsAtom, (drafts) => composerDraftOf(drafts, key))
  const attachments = useInputAttachments(environmentId, draft.attachments)
  useEffect(() => {
    composerDrafts
      .ensureLoaded()
      .then(takeEarlierDrafts)
      .catch(() => undefined)
  }, [])

  /** False where nothing can be attached. */
  const attaching = (attach: (target: AttachingDraft) => Promise<unknown>): boolean => {
    const target = { draftKey: key, environmentId: EnvironmentId.make(environmentId) }
    const config = appAtomRegistry.get(serverEnvironment.configValueAtom(target.environmentId))
    const { isComing, reachable } = reachOf(environmentId)
    if (isComing) {
      showAlert("正在连接电脑", "请稍候再拍照或导入文件。", [{ text: "好" }])
      return false
    }
    if (!reachable || config?.environment.capabilities.veskoraAttachmentTransfer === undefined) {
      showAlert("无法上传附件", "请先连接最新版电脑端梧岚，再拍照或导入文件。", [{ text: "好" }])
      return false
    }
    void attach(target)
    return true
  }

  return {
    draftKey: key,
    text: draft.text,
    attachments,
    isPicking: draft.reading !== undefined,
    giveUpPicking: () => giveUpPicking(key),
    write: (text: string) => setComposerDraftText(key, text),
    pickCamera: () => attaching((target) => attachMedia({ ...target, ...CAMERA }, "camera")),
    pickLibrary: () =>
      attaching((target) => attachMedia({ ...target, failureTitle: "选图未完成" }, "library")),
    pickFiles: () => attaching((target) => attachFiles({ ...target, failureTitle: "选文件未完成" })),
    paste: (uris: ReadonlyArray<string>) => {
      if (!attaching((target) => attachPasted(target, uris))) uris.forEach(pastedPictures.forget)
    },
    remove: (localId: string) => removeComposerDraftAttachment(key, localId),

    /** Sends what stands there now. Whatever is added until it has arrived stays. */
    send: async (): Promise<void> => {
      const { attachments: held, text } = getComposerDraftSnapshot(key)
      const isSent = ({ id }: { readonly id: string }) =>
        attachments.some(({ localId, status }) => localId === id && status === "ready")
      // The lawyer may just have left the case, on a phone that is too busy to draw that. The text is still about the case.
      if (await askFromDesk(desk, text, { attachments, isKept: true, projectId })) {
        clearSentStewardDraft(key, { text, attachments: held.filter(isSent) })
      }
    }
  }
}
