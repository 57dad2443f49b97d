import { ComposerSection } from "../composer/ComposerSection"
import { ToolbarSection } from "../composer/ToolbarSection"
import { ChatSettingsSection } from "../feed/replies/chat/ChatSettingsSection"
import { BlocksSection } from "../markdown/cards/BlocksSection"
import { ReplySection } from "../markdown/ReplySection"
import { StewardSection } from "../steward/showcase/StewardSection"
import { GalleryScreen } from "../theme/gallery/GalleryScreen"
import { KIT_SECTIONS } from "../theme/gallery/sections"
import { ConfirmDialogHost } from "../theme/overlays/ConfirmDialogHost"
import { TextInputDialogHost } from "../theme/overlays/TextInputDialogHost"
import { ThreadRowsSection } from "../thread-list/rows/ThreadRowsSection"
import { ConnectionTitleSection } from "../thread-list/sidebar/ConnectionTitleSection"
import { WorkspaceSection } from "./workspace/gallery/WorkspaceSection"

/** The views of the kit, and those that features share with one another. */
const SECTIONS = [
  ...KIT_SECTIONS,
  { title: "输入框", Section: ComposerSection },
  { title: "输入框的工具栏", Section: ToolbarSection },
  { title: "回复", Section: ReplySection },
  { title: "回复里的卡片", Section: BlocksSection },
  { title: "会话设置", Section: ChatSettingsSection },
  { title: "律师助理", Section: StewardSection },
  { title: "会话", Section: ThreadRowsSection },
  { title: "连接状态", Section: ConnectionTitleSection },
  { title: "工作区", Section: WorkspaceSection }
]

export default function GalleryPage() {
  return (
    <>
      <GalleryScreen sections={SECTIONS} />
      <ConfirmDialogHost />
      <TextInputDialogHost />
    </>
  )
}
