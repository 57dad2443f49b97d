import { readFileSync } from "node:fs"
import { fileURLToPath } from "node:url"
import type { Phone } from "../phone.ts"
import { accessTo } from "./access.ts"
import { cryptoModules } from "./crypto.ts"
import { fileModules } from "./files.ts"
import { pickersOf } from "./pickers.ts"
import { imageManipulator } from "./pictures.ts"
import { videoModule } from "./video.ts"

/** What the app asks of the modules that come with the system's own code, by their names. */
export const expoModules = (phone: Phone): Readonly<Record<string, object>> => {
  const { databases, network, secrets, storage } = phone
  const camera = accessTo(phone, "camera")
  const microphone = accessTo(phone, "microphone")
  return {
    ...cryptoModules,
    ...pickersOf(phone),
    ...fileModules(storage, network.fetch, phone),
    ExponentConstants: { manifest: JSON.stringify(phone.updates.build), executionEnvironment: "bare" },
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
    ExpoUpdates: phone.updates.module(phone.startAnew),
    ExpoFetchModule: network.fetchModule(),
    ExpoNetwork: network.module,
    ExpoAudio: {
      // A new class for each start: the app changes it, and would be kept in memory by what it puts there.
      AudioRecorder: class extends phone.microphone.Recorder {},
      getRecordingPermissionsAsync: microphone.get,
      requestRecordingPermissionsAsync: microphone.request
    },
    ExpoCamera: { getCameraPermissionsAsync: camera.get, requestCameraPermissionsAsync: camera.request },
    ExpoImageManipulator: imageManipulator(phone),
    ExpoVideo: videoModule(phone),
    ExpoLinking: {
      getLinkingURL: () => phone.link,
      clearInitialURL: () => void (phone.link = null)
    },
    ExpoSharing: {
      shareAsync: async (address: string) => {
        const file = fileURLToPath(address)
        phone.share(file, readFileSync(file))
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
