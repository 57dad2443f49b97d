/** Browsers see to their keyboard themselves, and know no such properties. */
export const listKeyboard = {}
