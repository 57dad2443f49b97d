import type { RichBlockKind } from "../blocks/blockKinds"
import type { RichBlockOf } from "../blocks/richBlock"
import type { RichBlockContext } from "./host/richBlockHost"

/** Every card gets the same. One that only shows its block has no use for the context. */
export interface CardProps<Kind extends RichBlockKind> {
  readonly block: RichBlockOf<Kind>
  readonly context: RichBlockContext
}

export interface ItemProps<Item> {
  readonly item: Item
  readonly context: RichBlockContext
}
