/**
 * What to search for if it was pasted, such as a case number that took two lines in its paper. Android keeps the line ends in a
 * field of one line, though it shows none there, and nothing would be found.
 */
export const oneLine = (text: string): string => text.replaceAll(/[\r\n]/g, "")
