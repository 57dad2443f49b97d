/** Whether a PDF from the net has to be on the device before it can be read: another app shows it. */
export const isPdfBroughtFirst: boolean = true
