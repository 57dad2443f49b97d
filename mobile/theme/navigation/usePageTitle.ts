/** Names what is on the screen, for as long as it is there. Only browsers show it. */
export const usePageTitle: (title: string) => void = () => undefined
