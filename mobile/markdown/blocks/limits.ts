// Limits for what an agent writes into blocks. Lengths are in UTF-16 units, like those of strings.

/** The most entries that are read of any list. */
export const RICH_BLOCK_MAX_ITEMS = 50
export const RICH_BLOCK_MAX_TEXT = 400
/** The longest wording of a provision, which is quoted whole. */
export const RICH_BLOCK_MAX_ARTICLE = 1200
export const RICH_BLOCK_MAX_COLUMNS = 8
/** The longest body of a block. A longer one is not read at all. */
export const RICH_BLOCK_MAX_SOURCE = 20_000
/** Agents are asked to keep to both limits for choices. More is shown all the same: nobody can choose what she does not see. */
export const RICH_CHOICE_MAX_QUESTIONS = 4
export const RICH_CHOICE_MAX_OPTIONS = 4
export const RICH_CHART_MAX_SERIES = 4
