import type { RichBlockKind } from "../blocks/blockKinds"
import type { RichBlockOf } from "../blocks/richBlock"
import type { RichBlockContext } from "./host/richBlockHost"

/** The props of every card. A card that only shows its block ignores `context`. */
export interface CardProps<Kind extends RichBlockKind> {
  readonly block: RichBlockOf<Kind>
  readonly context: RichBlockContext
}

export interface ItemProps<Item> {
  readonly item: Item
  readonly context: RichBlockContext
}
