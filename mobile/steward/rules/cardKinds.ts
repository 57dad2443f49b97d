import type { CardKind } from "./cardView"
import { CASEWORK_KINDS } from "./kinds/casework"
import { COMPUTER_KINDS } from "./kinds/computer"
import { DATE_KINDS } from "./kinds/dates"
import { OUTSIDE_KINDS } from "./kinds/outside"
import { QUESTION_KINDS } from "./kinds/questions"
import { STEWARD_KINDS } from "./kinds/steward"
import { STEWARD_NAME } from "./labels"

/** Every kind of card that this app knows. */
const CARD_KINDS: Readonly<Record<string, CardKind>> = {
  ...OUTSIDE_KINDS,
  ...DATE_KINDS,
  ...CASEWORK_KINDS,
  ...COMPUTER_KINDS,
  ...STEWARD_KINDS,
  ...QUESTION_KINDS
}

const UNKNOWN: CardKind = { title: STEWARD_NAME }

export const isKnownKind = (kind: string): boolean => Object.hasOwn(CARD_KINDS, kind)

/** A newer computer may send kinds of which this app knows only what all cards have. */
export const cardKind = (kind: string): CardKind => (isKnownKind(kind) ? CARD_KINDS[kind]! : UNKNOWN)

export const assistantKindTitle = (kind: string): string => cardKind(kind).title
