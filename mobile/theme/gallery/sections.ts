import type { ComponentType } from "react"
import { ColorsSection } from "./ColorsSection"
import { TypeSection } from "./TypeSection"

export interface GallerySection {
  readonly title: string
  readonly Section: ComponentType
}

/** A new kind of view joins with a file of its own and one line here. */
export const GALLERY_SECTIONS: ReadonlyArray<GallerySection> = [
  { title: "文字", Section: TypeSection },
  { title: "颜色", Section: ColorsSection }
]
