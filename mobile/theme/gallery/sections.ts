import type { ComponentType } from "react"
import { AuthSection } from "./AuthSection"
import { BrandSection } from "./BrandSection"
import { ColorsSection } from "./ColorsSection"
import { IconsSection } from "./IconsSection"
import { ListsSection } from "./ListsSection"
import { MenusSection } from "./MenusSection"
import { TypeSection } from "./TypeSection"

export interface GallerySection {
  readonly title: string
  readonly Section: ComponentType
}

/** The sections of the gallery. A new kind of view gets a file of its own and one line here. */
export const KIT_SECTIONS: ReadonlyArray<GallerySection> = [
  { title: "文字", Section: TypeSection },
  { title: "颜色", Section: ColorsSection },
  { title: "页头与列表", Section: ListsSection },
  { title: "菜单与对话框", Section: MenusSection },
  { title: "品牌与玻璃", Section: BrandSection },
  { title: "图标", Section: IconsSection },
  { title: "登录与配对", Section: AuthSection }
]
