import { ComposerSection } from "../composer/ComposerSection"
import { BlocksSection } from "../markdown/cards/BlocksSection"
import { ReplySection } from "../markdown/ReplySection"
import { GalleryScreen } from "../theme/gallery/GalleryScreen"
import { KIT_SECTIONS } from "../theme/gallery/sections"

/** The kit, and what features share with one another. */
const SECTIONS = [
  ...KIT_SECTIONS,
  { title: "输入框", Section: ComposerSection },
  { title: "回复", Section: ReplySection },
  { title: "回复里的卡片", Section: BlocksSection }
]

export default function GalleryPage() {
  return <GalleryScreen sections={SECTIONS} />
}
