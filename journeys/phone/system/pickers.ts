import { randomUUID } from "node:crypto"
import { rmSync, writeFileSync } from "node:fs"
import { fileURLToPath } from "node:url"
import type { ChosenFile } from "../../kit/anyPhone.ts"
import type { Phone } from "../phone.ts"
import { accessTo } from "./access.ts"
import { chosenDocument, chosenFile } from "./files.ts"

const CANCELLED = { canceled: true, assets: null }

const never = () => new Promise<never>(() => {})

const sizeAndType = ({ buffer, mimeType, name }: ChosenFile) => ({
  name,
  fileName: name,
  // Not every app that offers files knows their types.
  mimeType: mimeType || null,
  size: buffer.length,
  fileSize: buffer.length,
  width: 1200,
  height: 900
})

interface GalleryOptions {
  readonly orderedSelection?: boolean
  /** Zero for no limit. */
  readonly selectionLimit?: number
}

/** Other apps, in which the user chooses something for this one. */
export const pickersOf = (phone: Phone) => {
  const { screen, storage } = phone

  /** The user comes back to where she was, or to a new window if the system has closed that one meanwhile. */
  const goTo = async <A>(
    choose: () => Promise<A>
  ): Promise<{ readonly answer: A; readonly isHeard: boolean }> => {
    phone.leave()
    const answer = await choose()
    const isHeard = phone.screen === screen && phone.hasWindow
    if (phone.screen === screen && !phone.hasWindow) phone.openWindow()
    // The app has its answer before it is in front again.
    setTimeout(phone.comeBack)
    await phone.lateFiles.untilHandedOut()
    return { answer, isHeard: isHeard && phone.screen === screen }
  }

  let isPictureWanted = false
  /** If the window was closed meanwhile, the library never answers. It goes on waiting, and cancels the next request. */
  const pickPictures = async <A>(choose: () => Promise<A>): Promise<A | typeof CANCELLED> => {
    if (isPictureWanted) {
      isPictureWanted = false
      return CANCELLED
    }
    isPictureWanted = true
    const { answer, isHeard } = await goTo(choose)
    if (!isHeard) return never()
    isPictureWanted = false
    return answer
  }

  const photograph = () => {
    const file = fileURLToPath(storage.newCacheFile("ImagePicker", `${randomUUID()}.jpg`, ""))
    return pickPictures(async () => {
      const [taken] = await phone.letUserChoose()
      if (taken === undefined) return CANCELLED
      // The camera writes into the file that was made for it, whatever has become of the app.
      writeFileSync(file, taken.buffer)
      const uri = storage.newCacheFile("ImagePicker", `${randomUUID()}.jpeg`, taken.buffer)
      return { canceled: false, assets: [{ ...sizeAndType(taken), uri }] }
    }).finally(() => rmSync(file, { force: true }))
  }

  const pickFromLibrary = async ({ orderedSelection = false, selectionLimit = 0 }: GalleryOptions) => {
    const all = await pickPictures(phone.letUserChoose)
    if ("canceled" in all) return all
    // Older phones let the user choose more than that. The library then drops the last ones.
    const chosen = selectionLimit > 0 ? all.slice(0, selectionLimit) : all
    // Without `orderedSelection`, pictures come as they lie in the gallery, where the latest is the first.
    const inOrder = orderedSelection ? chosen : chosen.toReversed()
    const assets = inOrder.map((file, index) => {
      // The copies of the earlier pictures stay.
      if (index === phone.roomForPictures) throw new Error("write failed: ENOSPC (No space left on device)")
      return { ...sizeAndType(file), uri: chosenFile(storage, "ImagePicker", file.name, file.buffer) }
    })
    return { canceled: false, assets }
  }

  const pickDocuments = async ({ copyToCacheDirectory }: { readonly copyToCacheDirectory: boolean }) => {
    const { answer } = await goTo(phone.letUserChoose)
    const place = copyToCacheDirectory ? chosenFile : chosenDocument
    const assets = answer.map((file) => ({
      ...sizeAndType(file),
      uri: place(storage, "DocumentPicker", file.name, file.buffer.subarray(0, phone.documentBytes))
    }))
    return { canceled: false, assets }
  }

  const camera = accessTo(phone, "camera")
  return {
    ExpoDocumentPicker: { getDocumentAsync: pickDocuments },
    ExponentImagePicker: {
      getCameraPermissionsAsync: camera.get,
      requestCameraPermissionsAsync: camera.request,
      launchCameraAsync: photograph,
      launchImageLibraryAsync: pickFromLibrary
    }
  }
}
