/** A data URL with a copy of the picture at `address`, no side longer than `longestSide` pixels. Rejects without a picture. */
export type ShrunkIcon = (address: string, longestSide: number) => Promise<string>

export const shrunkIcon: ShrunkIcon = async (address, longestSide) => {
  const [{ ImageManipulator, SaveFormat }, { deleteAsync }] = await Promise.all([
    import("expo-image-manipulator"),
    import("expo-file-system/legacy")
  ])
  const bounds = { maxWidth: longestSide, maxHeight: longestSide }
  const picture = ImageManipulator.manipulate(address, bounds)
  try {
    const drawn = await picture.renderAsync()
    const { base64 = "", uri } = await drawn
      .saveAsync({ format: SaveFormat.PNG, base64: true })
      .finally(() => drawn.release())
    await deleteAsync(uri, { idempotent: true })
    return `data:image/png;base64,${base64.replaceAll(/\s/g, "")}`
  } finally {
    picture.release()
  }
}
