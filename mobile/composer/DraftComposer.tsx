import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import {
  type ComponentRef,
  type ReactNode,
  type RefObject,
  useImperativeHandle,
  useRef,
  useState
} from "react"
import { View } from "react-native"
import { computerNamesAtom, useEnvironmentPresentation } from "../connection/computers/environments"
import { useEnvironmentServerConfig } from "../connection/environmentServers"
import { modelTexts } from "../models/modelPickerCatalog"
import type { ModelOption } from "../models/modelSelection"
import { hasSendableContent } from "../outbox/delivery/attachmentOnlyText"
import { composerDraftOf } from "../outbox/drafts/composerDraft"
import { composerDraftsAtom } from "../outbox/drafts/composerDrafts"
import { removeComposerDraftAttachment, setComposerDraftText } from "../outbox/drafts/draftOperations"
import { attachFiles, attachMedia, attachPasted } from "./attachments/attachToDraft"
import { ComposerAttachmentStrip } from "./attachments/ComposerAttachmentStrip"
import { giveUpPicking } from "./attachments/pickInto"
import type { ComposerCommandItem } from "./commands/commandItems"
import { CommandsAbove } from "./commands/ComposerCommandPopover"
import { menuSignAfter, replaceTextRange } from "./commands/composerTrigger"
import { useComposerCommandMenu } from "./commands/useComposerCommandMenu"
import { useMenuKeys } from "./commands/useMenuKeys"
import type { ComposerEditorHandle } from "./editor/ComposerEditor"
import { ComposerField } from "./editor/ComposerField"
import { ComposerPlusSheet, type ComposerPlusSheetProps } from "./sheets/ComposerPlusSheet"
import type { ComposerPlusSheetContext } from "./sheets/plusSheetSections"
import type { ComposerControl } from "./toolbar/ComposerControls"
import { ComposerSendBlockedHint, ComposerShell } from "./toolbar/ComposerShell"

export interface DraftComposerProps {
  /** Names the draft that is written here. */
  readonly draftKey: string
  readonly environmentId: EnvironmentId
  readonly project: { readonly title: string; readonly workspaceRoot: string } | null
  readonly model: ModelSelection | null
  /** The chosen model as the computer offers it. */
  readonly modelOption: ModelOption | undefined
  /** What the pill says in place of the model's name. */
  readonly modelLabel?: string | undefined
  /** What the pill says while no model is chosen. */
  readonly noModelLabel?: string | undefined
  readonly plusContext: ComposerPlusSheetContext
  /** Lets the sheet behind "+" also change the computer or the case. */
  readonly plusActions?: Pick<ComposerPlusSheetProps, "onSelectEnvironment" | "onSelectProject"> | undefined
  /** The line above the text that names the case, where one can be chosen. */
  readonly caseLine?: ReactNode
  readonly controls?: ReadonlyArray<ComposerControl> | undefined
  /** Whether the agent's skills have a button of their own. */
  readonly hasSkillsButton?: boolean
  readonly hasCompactableConversation: boolean
  readonly placeholder: string
  readonly minHeight: number
  readonly maxHeight: number
  /** Why a message that is ready cannot go out yet. */
  readonly blockedReason: string | null
  readonly onChangeText?: (() => void) | undefined
  readonly onPressModel: () => void
  readonly onBackspaceInEmpty?: (() => void) | undefined
  /** Called for the keys that send, but only when the message can go out. */
  readonly onSubmit?: (() => void) | undefined
  /** Lets the owner give the keyboard back to the field. */
  readonly fieldRef?: RefObject<ComposerEditorHandle | null> | undefined
  /** The button that sends or stops. */
  readonly renderAction: (state: {
    readonly hasContent: boolean
    readonly blockedReason: string | null
  }) => ReactNode
}

/** Where something is written for an agent: text, files and commands, and what they are sent with. */
export function DraftComposer(props: DraftComposerProps) {
  const { draftKey, environmentId, model, modelOption, noModelLabel, project } = props
  const { attachments, reading, text } = useAtomValue(composerDraftsAtom, (drafts) =>
    composerDraftOf(drafts, draftKey)
  )
  const { presentation } = useEnvironmentPresentation(environmentId)
  const computerNames = useAtomValue(computerNamesAtom)
  const isConnected = presentation?.connection.phase === "connected"
  const isPicking = reading !== undefined
  const config = useEnvironmentServerConfig(environmentId)
  const composer = useRef<ComponentRef<typeof View>>(null)
  const field = useRef<ComposerEditorHandle>(null)
  // React's compiler would take `props.fieldRef ?? field` for a value, not a ref, and redraw everything with each letter.
  useImperativeHandle(props.fieldRef, () => field.current!)
  const [isPlusOpen, setIsPlusOpen] = useState(false)

  const changeText = (next: string) => {
    if (next !== text) props.onChangeText?.()
    setComposerDraftText(draftKey, next)
  }
  const menu = useComposerCommandMenu({
    draftMessage: text,
    ownerKey: draftKey,
    environmentId,
    projectCwd: project?.workspaceRoot ?? null,
    selectedProviderStatus:
      config?.providers.find(({ instanceId }) => instanceId === model?.instanceId) ?? null,
    hasCompactableConversation: props.hasCompactableConversation,
    onChangeDraftMessage: changeText
  })
  const focusSoon = () => requestAnimationFrame(() => field.current?.focus())
  const chooseModel = () => {
    field.current?.blur()
    props.onPressModel()
  }
  const chooseCommand = (item: ComposerCommandItem) => {
    menu.onSelect(item)
    if (item.type === "slash-command") chooseModel()
    // The field gets the focus once the command is in the text, and before anything can be typed.
    else queueMicrotask(() => field.current?.focus())
  }
  const { markedId, onMenuKey } = useMenuKeys(menu.items, chooseCommand)
  const insertCommand = () => {
    const { end } = menu.selection
    const sign = menuSignAfter(text.slice(0, end))
    // Two quick taps open one menu. Without skills, "$" would open none, and go out with the text.
    if (menu.items.length > 0 || (sign !== "/" && menu.skills.length === 0)) return
    const next = replaceTextRange(text, end, end, sign)
    changeText(next.text)
    menu.onSelectionChange({ start: next.cursor, end: next.cursor }, next.text)
  }

  const draft = { draftKey, environmentId }
  const hasContent = hasSendableContent(text, attachments.length)
  const blockedReason = isPicking ? "正在读取图片" : props.blockedReason
  const namedModel = modelOption && {
    slug: modelOption.selection.model,
    label: modelTexts(modelOption).label
  }
  return (
    <View ref={composer} className="min-h-0 shrink">
      {menu.trigger !== null && menu.items.length > 0 && (
        <CommandsAbove
          composer={composer}
          triggerKind={menu.trigger.kind}
          items={menu.items}
          isLoading={menu.isLoading}
          markedId={markedId}
          onSelect={chooseCommand}
        />
      )}
      <ComposerSendBlockedHint hasContent={hasContent} reason={blockedReason} />
      <ComposerShell
        attachments={
          <ComposerAttachmentStrip
            attachments={attachments}
            isPicking={isPicking}
            onGiveUp={() => giveUpPicking(draftKey)}
            environmentId={environmentId}
            isConnected={isConnected}
            onRemove={(id) => removeComposerDraftAttachment(draftKey, id)}
          />
        }
        caseLine={props.caseLine}
        controls={props.controls}
        onPressSkills={
          props.hasSkillsButton === true && menu.skills.length > 0
            ? () => {
                insertCommand()
                focusSoon()
              }
            : undefined
        }
        onPressPlus={() => {
          field.current?.blur()
          setIsPlusOpen(true)
        }}
        model={namedModel ?? (noModelLabel === undefined ? undefined : { slug: "", label: noModelLabel })}
        modelLabel={props.modelLabel}
        onPressModel={chooseModel}
        action={props.renderAction({ hasContent, blockedReason })}
      >
        <ComposerField
          // A new field for each draft: undo must not bring back another draft's text.
          key={draftKey}
          ref={field}
          value={text}
          onChangeText={changeText}
          selection={menu.selection}
          onSelectionChange={menu.onSelectionChange}
          skills={menu.skills}
          placeholder={props.placeholder}
          onPasteImages={(uris) => void attachPasted(draft, uris)}
          onBackspaceInEmpty={props.onBackspaceInEmpty}
          onMenuKey={onMenuKey}
          onSubmit={() => hasContent && blockedReason === null && props.onSubmit?.()}
          minHeight={props.minHeight}
          maxHeight={props.maxHeight}
        />
      </ComposerShell>
      <ComposerPlusSheet
        visible={isPlusOpen}
        context={props.plusContext}
        capabilities={config?.environment.capabilities ?? null}
        projectLabel={project?.title}
        environmentLabel={environmentId === null ? undefined : computerNames.get(environmentId)}
        onClose={({ refocus } = { refocus: true }) => {
          setIsPlusOpen(false)
          if (refocus) focusSoon()
        }}
        onPickCamera={() => void attachMedia(draft, "camera")}
        onPickPhotos={() => void attachMedia(draft, "library")}
        onPickFiles={() => void attachFiles(draft)}
        onInsertCommands={insertCommand}
        {...props.plusActions}
      />
    </View>
  )
}
