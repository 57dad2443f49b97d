/** The wish for the keyboard that is still to be granted. One that was made while the drawer was open waits for its end. */
export const nextUnconsumedFocusVersion = ({
  drawerOpen,
  handledVersion,
  requestedVersion
}: {
  readonly requestedVersion: number
  readonly handledVersion: number
  readonly drawerOpen: boolean
}): number | undefined => (!drawerOpen && requestedVersion > handledVersion ? requestedVersion : undefined)
