import {
  AssetAttachmentNotFoundError,
  type AssetCreateUrlResult,
  type AssetAccessError,
  AssetPreviewTypeValidationError,
  AssetProjectFaviconNotFoundError,
  type AssetResource,
  AssetWorkspaceAssetNotFoundError,
  AssetWorkspaceContextNotFoundError,
  AssetWorkspacePathValidationError,
  ATTACHMENT_UPLOAD_URL_TTL_MS,
  type AttachmentCreateUploadUrlInput,
  type AttachmentCreateUploadUrlResult
} from "@quarnix/contracts/workspace/assets"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import * as path from "node:path"
import type { Computer } from "../computer.ts"
import { imageSize } from "./imageSize.ts"
import { OutsideFolder } from "./insideFolder.ts"
import { mimeTypeOf } from "./mimeTypes.ts"
import type { SignedAddresses } from "./signedAddresses.ts"

const ASSET_LIFE_MS = 3_600_000

/** The file that an address serves. */
export const ServedFile = Schema.Struct({
  file: Schema.String,
  name: Schema.String,
  mimeType: Schema.String,
  download: Schema.Boolean
})
export type ServedFile = typeof ServedFile.Type

/** The attachment that an address takes. */
export const ExpectedUpload = Schema.Struct({
  id: Schema.String,
  name: Schema.String,
  mimeType: Schema.String,
  sizeBytes: Schema.Int
})

const FAVICONS = ["favicon.svg", "favicon.png", "favicon.ico"]

const canPreview = (mimeType: string) => /^(?:image|video)\/|^text\/html$|^application\/pdf$/.test(mimeType)

const inThread = (
  { orchestration, caseFolders }: Computer,
  resource: Extract<AssetResource, { readonly _tag: "workspace-file" | "media-file" }>
): ServedFile => {
  const thread = orchestration.threads.get(resource.threadId)
  const project = thread && orchestration.projects.get(thread.projectId)
  if (project === undefined) throw new AssetWorkspaceContextNotFoundError({ resource })
  const mimeType = mimeTypeOf(resource.path)
  if (!canPreview(mimeType)) throw new AssetPreviewTypeValidationError({ resource })
  try {
    const file = caseFolders.file(project.workspaceRoot, resource.path)
    return { file, name: path.basename(file), mimeType, download: false }
  } catch (error) {
    throw error instanceof OutsideFolder
      ? new AssetWorkspacePathValidationError({ resource, cause: error.message })
      : new AssetWorkspaceAssetNotFoundError({ resource })
  }
}

const attached = (
  { attachments }: Computer,
  resource: Extract<AssetResource, { readonly _tag: "attachment" }>
): ServedFile => {
  try {
    const { id, name, mimeType } = attachments.find(resource.attachmentId)
    return {
      file: attachments.fileOf(id),
      name: resource.fileName ?? name,
      mimeType,
      download: resource.disposition === "attachment"
    }
  } catch {
    throw new AssetAttachmentNotFoundError({ resource })
  }
}

const favicon = (
  { caseFolders }: Computer,
  resource: Extract<AssetResource, { readonly _tag: "project-favicon" }>
): ServedFile => {
  for (const name of resource.path === undefined ? FAVICONS : [resource.path]) {
    try {
      const file = caseFolders.file(resource.cwd, name)
      return { file, name: path.basename(file), mimeType: mimeTypeOf(name), download: false }
    } catch {
      // The next may be there.
    }
  }
  throw new AssetProjectFaviconNotFoundError({ resource })
}

const servedFile = (computer: Computer, resource: AssetResource): ServedFile => {
  switch (resource._tag) {
    case "workspace-file":
    case "media-file":
      return inThread(computer, resource)
    case "attachment":
      return attached(computer, resource)
    case "project-favicon":
      return favicon(computer, resource)
    case "native-app-icon":
      // No program of this computer shows itself in a conversation.
      throw new AssetWorkspaceAssetNotFoundError({ resource })
  }
}

/** An address that shows the resource to whoever has it. Throws an `AssetAccessError`. */
export const createAssetUrl = (
  computer: Computer,
  addresses: SignedAddresses,
  resource: AssetResource
): AssetCreateUrlResult => {
  const served = servedFile(computer, resource)
  const expiresAt = Date.now() + ASSET_LIFE_MS
  const imageDimensions = served.mimeType.startsWith("image/") ? imageSize(served.file) : undefined
  return {
    relativeUrl: `/assets/${addresses.sign("asset", served, expiresAt)}`,
    expiresAt,
    ...(resource._tag === "attachment" ? {} : { sourcePath: served.file }),
    ...(imageDimensions === undefined ? {} : { imageDimensions })
  }
}

export const isAssetAccessError = (error: unknown): error is AssetAccessError =>
  error instanceof Error && "resource" in error

export const createUploadUrl = (
  addresses: SignedAddresses,
  { name, mimeType, sizeBytes }: AttachmentCreateUploadUrlInput
): AttachmentCreateUploadUrlResult => {
  const attachmentId = randomUUID()
  const expiresAt = Date.now() + ATTACHMENT_UPLOAD_URL_TTL_MS
  const expected = { id: attachmentId, name, mimeType, sizeBytes }
  return { attachmentId, relativeUrl: `/uploads/${addresses.sign("upload", expected, expiresAt)}`, expiresAt }
}
