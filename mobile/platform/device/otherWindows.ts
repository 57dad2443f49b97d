/**
 * Lets the windows of the app tell each other that something stored has changed. The result tells all others, and
 * `onNews` is called when one of them has. A phone has only one window.
 */
export type ShareNews = (name: string, onNews: () => void) => () => void

export const shareNews: ShareNews = () => () => undefined
