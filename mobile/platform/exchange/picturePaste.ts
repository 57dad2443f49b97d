import type { ViewProps } from "react-native"

/**
 * What makes a view take the pictures that are pasted into a field in it. Each comes by an address for `pastedPicture`. A
 * phone's own fields take none.
 */
export type PicturePaste = (take: (uris: ReadonlyArray<string>) => void) => ViewProps

const NOTHING: ViewProps = {}

export const picturePaste: PicturePaste = () => NOTHING
