/** The `keyCode` of every key that an input method handles. */
const HANDLED = 229

/**
 * Whether an input method has taken this key, as it does with the Enter or the Escape that ends a Chinese word. Safari reports
 * that key only once the word has ended, and then `isComposing` is false.
 */
export const isOfInputMethod = ({
  isComposing,
  keyCode
}: Pick<KeyboardEvent, "isComposing" | "keyCode">): boolean => isComposing || keyCode === HANDLED
