import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ReactElement } from "react"
import { View } from "react-native"
import { attachFiles, attachMedia, attachPasted } from "../../composer/attachments/attachToDraft"
import { ComposerAttachmentButton } from "../../composer/attachments/ComposerAttachmentButton"
import { ComposerAttachmentStrip } from "../../composer/attachments/ComposerAttachmentStrip"
import { giveUpPicking } from "../../composer/attachments/pickInto"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { removeComposerDraftAttachment } from "../../outbox/drafts/draftOperations"
import { pastedPictures } from "../../platform/exchange/pastedPictures"
import { PicturePaste } from "../../platform/exchange/picturePaste"
import { useIsFlat } from "../../theme/views/useIsFlat"
import { isComputerConnectedAtom } from "../composer/threadDraftAtoms"

interface QuestionAttachmentsProps {
  readonly thread: ScopedThreadRef
  readonly draftKey: string
  /** The fields of the request's other questions: all share one limit. */
  readonly otherKeys: ReadonlyArray<string>
  readonly disabled: boolean
  /** The field of the answer. Pictures can be pasted into it. */
  readonly children: ReactElement
}

/** Files that go along with an answer, where the computer takes them. */
export function QuestionAttachments(props: QuestionAttachmentsProps) {
  const { children, disabled, draftKey, otherKeys, thread } = props
  const { environmentId } = thread
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  const isConnected = useAtomValue(isComputerConnectedAtom(thread))
  const { attachments, reading } = useAtomValue(composerDraftsAtom, (drafts) =>
    composerDraftOf(drafts, draftKey)
  )
  const isPicking = reading !== undefined
  const isFlat = useIsFlat()
  const field = () => ({
    draftKey,
    environmentId,
    heldElsewhere: otherKeys.flatMap((key) => getComposerDraftSnapshot(key).attachments).length
  })
  if (capabilities?.veskoraAttachmentTransfer === undefined) return children
  const paste = (uris: ReadonlyArray<string>) => {
    if (disabled) uris.forEach(pastedPictures.forget)
    else void attachPasted({ ...field(), failureTitle: "无法粘贴图片" }, uris)
  }
  return (
    <View className="gap-3">
      {/* The strip would push the field below the keyboard. */}
      {!isFlat && (
        <ComposerAttachmentStrip
          attachments={attachments}
          isPicking={isPicking}
          onGiveUp={() => giveUpPicking(draftKey)}
          environmentId={environmentId}
          isConnected={isConnected}
          onRemove={(id) => {
            if (!disabled) removeComposerDraftAttachment(draftKey, id)
          }}
        />
      )}
      <View className="flex-row items-center gap-2">
        {capabilities.questionAttachments && (
          <ComposerAttachmentButton
            disabled={disabled || isPicking}
            supportsFiles={capabilities.fileAttachments !== undefined}
            onPickMedia={() => void attachMedia(field(), "library")}
            onPickFiles={() => void attachFiles(field())}
          />
        )}
        <View className="min-w-0 flex-1">
          {capabilities.questionAttachments ? (
            <PicturePaste onPaste={paste}>{children}</PicturePaste>
          ) : (
            children
          )}
        </View>
      </View>
    </View>
  )
}
