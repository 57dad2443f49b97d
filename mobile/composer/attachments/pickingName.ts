/** While a file for a draft is being chosen and read, whatever it belongs to waits for it. */
export const pickingName = (draftKey: string): string => `pick-attachments:${draftKey}`
