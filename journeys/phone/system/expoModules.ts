import { randomUUID } from "node:crypto"
import { readFileSync, rmSync, writeFileSync } from "node:fs"
import { fileURLToPath } from "node:url"
import appConfig from "../../../mobile/app.json" with { type: "json" }
import type { ChosenFile } from "../../kit/anyPhone.ts"
import type { Phone } from "../phone.ts"
import { cryptoModules } from "./crypto.ts"
import { chosenFile, fileModules, type Storage } from "./files.ts"
import { imageManipulator } from "./pictures.ts"
import { SharedObject } from "./sharedObject.ts"
import { videoModule } from "./video.ts"

/** A recorder that hears nothing, and writes the beginning of a file as the system does. */
const recorderIn = (storage: Storage) =>
  class extends SharedObject {
    readonly #name: string
    isRecording = false
    constructor({ extension, fileName }: { readonly extension: string; readonly fileName: string }) {
      super()
      this.#name = fileName + extension
    }

    async prepareToRecordAsync() {}
    record() {
      this.isRecording = true
    }
    getStatus() {
      return { metering: -160 }
    }
    async stop() {
      this.isRecording = false
      storage.newCacheFile("Audio", this.#name, "\0\0\0\x18ftypmp42")
    }
  }

const ALLOWED = { status: "granted", granted: true, canAskAgain: true, expires: "never" }
const allow = async () => ALLOWED

/** Whoever serves an update describes it, and need not know what the installation was told when it was built. */
const descriptionOf = (update: string) => JSON.stringify({ id: update, metadata: {}, extra: {} })

const updatesOf = (phone: Phone) => ({
  isEnabled: true,
  isEmbeddedLaunch: phone.runningUpdate === null,
  updateId: phone.runningUpdate,
  manifestString: phone.runningUpdate === null ? "{}" : descriptionOf(phone.runningUpdate),
  commitTime: null,
  initialContext: {},
  checkForUpdateAsync: async () => ({ isAvailable: phone.hasNewVersion, isRollBackToEmbedded: false }),
  fetchUpdateAsync: async () => ({ isNew: phone.hasNewVersion, isRollBackToEmbedded: false }),
  // What asks for it is still at work.
  reload: async () => {
    if (phone.hasNewVersion) phone.runningUpdate = randomUUID()
    phone.hasNewVersion = false
    setImmediate(phone.restart)
  }
})

/** What the app asks of the modules that come with the system's own code, by their names. */
export const expoModules = (phone: Phone): Readonly<Record<string, object>> => {
  const { databases, network, screen, secrets, storage } = phone
  const build = { ...appConfig.expo, scheme: "veskora", extra: { serviceOrigin: phone.service } }
  const assetOf = (owner: string, { buffer, mimeType, name }: ChosenFile) => ({
    uri: chosenFile(storage, owner, name, buffer),
    name,
    fileName: name,
    // Not every app that offers files knows what they are.
    mimeType: mimeType || null,
    size: buffer.length,
    fileSize: buffer.length,
    width: 1200,
    height: 900
  })
  const choose = (owner: string) => async () => ({
    canceled: false,
    assets: (await phone.letUserChoose()).map((file) => assetOf(owner, file))
  })
  /** The camera goes on while the system ends the app behind it, and writes into the file that was made for it. */
  const openCamera = async () => {
    const file = fileURLToPath(storage.newCacheFile("ImagePicker", `${randomUUID()}.jpg`, ""))
    const [photograph] = await phone.letUserChoose()
    if (photograph === undefined) return { canceled: true, assets: null }
    writeFileSync(file, photograph.buffer)
    // Nobody is left who could be answered.
    if (phone.screen !== screen) return new Promise<never>(() => {})
    const assets = [assetOf("ImagePicker", photograph)]
    rmSync(file)
    return { canceled: false, assets }
  }
  return {
    ...cryptoModules,
    ...fileModules(storage, network.fetch, phone),
    ExponentConstants: { manifest: JSON.stringify(build), executionEnvironment: "bare" },
    ExpoSQLite: databases.module,
    ExpoSecureStore: {
      getValueWithKeySync: (key: string) => secrets.get(key) ?? null,
      setValueWithKeySync: (value: string, key: string) => void secrets.set(key, value),
      getValueWithKeyAsync: async (key: string) => secrets.get(key) ?? null,
      setValueWithKeyAsync: async (value: string, key: string) => void secrets.set(key, value),
      deleteValueWithKeyAsync: async (key: string) => void secrets.delete(key)
    },
    ExpoDevice: {
      isDevice: true,
      deviceType: 1,
      deviceName: "律师的手机",
      modelName: "手机",
      osVersion: "16"
    },
    ExpoUpdates: updatesOf(phone),
    ExpoFetchModule: network.fetchModule(),
    ExpoNetwork: network.module,
    ExpoAudio: { AudioRecorder: recorderIn(storage), requestRecordingPermissionsAsync: allow },
    ExpoCamera: { getCameraPermissionsAsync: allow, requestCameraPermissionsAsync: allow },
    ExpoDocumentPicker: { getDocumentAsync: choose("DocumentPicker") },
    ExponentImagePicker: {
      requestCameraPermissionsAsync: allow,
      launchCameraAsync: openCamera,
      launchImageLibraryAsync: choose("ImagePicker")
    },
    ExpoImageManipulator: imageManipulator(phone),
    ExpoVideo: videoModule(phone),
    ExpoLinking: {
      getLinkingURL: () => phone.link,
      clearInitialURL: () => void (phone.link = null)
    },
    ExpoSharing: {
      shareAsync: async (address: string) => {
        const file = fileURLToPath(address)
        phone.give(file, readFileSync(file))
      }
    },
    ExpoClipboard: {
      setStringAsync: async (text: string) => {
        phone.clipboard = text
        return true
      },
      getStringAsync: async () => phone.clipboard
    }
  }
}
