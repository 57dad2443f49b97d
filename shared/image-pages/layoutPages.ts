import type { Orientation, PerPage } from "./pageGeometry.ts"

export interface PageItem {
  readonly id: string
  /** Whether the image is upright or wide. A page holds only one of the two. */
  readonly cls: Orientation
  /** Items of different groups never share a page. */
  readonly group: string
  /** The item shows `height` rows of the image, from row `top` on. */
  readonly top: number
  readonly height: number
}

export interface LayoutPage<Item> {
  readonly orientation: Orientation
  readonly cls: Orientation
  readonly group: string
  readonly items: ReadonlyArray<Item>
}

interface PagedImage {
  readonly sourceId: string
  readonly width: number
  readonly height: number
  /** The rows at which a long image is cut. Null for an image that is shown whole. */
  readonly cuts: ReadonlyArray<number> | null
}

/** One item for an image that is shown whole, or one for each piece of a long image, which gets pages of its own. */
export const pageItems = ({ cuts, height, sourceId, width }: PagedImage): ReadonlyArray<PageItem> =>
  cuts === null
    ? [{ id: sourceId, group: "singles", cls: width > height ? "landscape" : "portrait", top: 0, height }]
    : [...cuts, height].map((end, index) => {
        const top = cuts[index - 1] ?? 0
        return {
          id: `${sourceId}-${index + 1}`,
          group: sourceId,
          cls: "portrait",
          top,
          height: end - top
        }
      })

export const layoutPages = <Item extends Pick<PageItem, "cls" | "group">>(
  items: ReadonlyArray<Item>,
  { landscapePhotos, perPage }: { readonly perPage: PerPage; readonly landscapePhotos: boolean }
): ReadonlyArray<LayoutPage<Item>> => {
  const pages: Array<LayoutPage<Item> & { readonly items: Array<Item> }> = []
  for (const item of items) {
    const { cls, group } = item
    const last = pages.at(-1)
    if (last && last.items.length < perPage && last.cls === cls && last.group === group) last.items.push(item)
    else {
      const orientation = perPage === 1 && landscapePhotos ? cls : "portrait"
      pages.push({ orientation, cls, group, items: [item] })
    }
  }
  return pages
}
