import * as Schema from "effect/Schema"
import { ThreadId } from "../identifiers.ts"
import { ProjectFaviconPath } from "../orchestration/projects.ts"
import {
  PROVIDER_SEND_TURN_MAX_FILE_BYTES,
  PROVIDER_SEND_TURN_MAX_IMAGE_BYTES,
  PROVIDER_SEND_TURN_SUPPORTED_IMAGE_MIME_TYPES
} from "../orchestration/sendTurnLimits.ts"
import { ToolActivityNativeAppReference } from "../providers/toolActivity.ts"
import { OpaqueFailure, PositiveInt, textUpTo } from "../schema.ts"

const Path = textUpTo(1024)
const AttachmentId = textUpTo(256)
/** An address that is resolved against the HTTP address of the connection to the computer that made it. */
const RelativeUrl = textUpTo(4096)

/** Something on the computer that the app can show. */
export const AssetResource = Schema.Union([
  Schema.TaggedStruct("workspace-file", { threadId: ThreadId, path: Path }),
  Schema.TaggedStruct("media-file", { threadId: ThreadId, path: Path }),
  Schema.TaggedStruct("attachment", {
    attachmentId: AttachmentId,
    fileName: Schema.optionalKey(textUpTo(255)),
    mimeType: Schema.optionalKey(textUpTo(100)),
    disposition: Schema.optionalKey(Schema.Literals(["inline", "attachment"]))
  }),
  Schema.TaggedStruct("project-favicon", { cwd: Path, path: Schema.optionalKey(ProjectFaviconPath) }),
  Schema.TaggedStruct("native-app-icon", { app: ToolActivityNativeAppReference })
])
export type AssetResource = typeof AssetResource.Type

export const AssetCreateUrlInput = Schema.Struct({ resource: AssetResource })
export type AssetCreateUrlInput = typeof AssetCreateUrlInput.Type

/** The size of an image in pixels. */
export const AssetImageDimensions = Schema.Struct({ width: PositiveInt, height: PositiveInt })
export type AssetImageDimensions = typeof AssetImageDimensions.Type

/** The address itself grants access: it is a secret for as long as it is served. */
export const AssetCreateUrlResult = Schema.Struct({
  relativeUrl: RelativeUrl,
  expiresAt: Schema.Finite,
  sourcePath: Schema.optionalKey(Path),
  imageDimensions: Schema.optionalKey(AssetImageDimensions)
})
export type AssetCreateUrlResult = typeof AssetCreateUrlResult.Type

/** How long an upload address is accepted, from the moment the computer makes it. */
export const ATTACHMENT_UPLOAD_URL_TTL_MS = 10 * 60 * 1000

const sizeUpTo = (bytes: number) => PositiveInt.check(Schema.isLessThanOrEqualTo(bytes))

/** An attachment without a type is an image, which must then be of a kind that every agent takes. */
export const AttachmentCreateUploadUrlInput = Schema.Union([
  Schema.Struct({
    type: Schema.optionalKey(Schema.Literal("image")),
    name: textUpTo(255),
    mimeType: Schema.Literals(PROVIDER_SEND_TURN_SUPPORTED_IMAGE_MIME_TYPES),
    sizeBytes: sizeUpTo(PROVIDER_SEND_TURN_MAX_IMAGE_BYTES)
  }),
  Schema.Struct({
    type: Schema.Literal("file"),
    name: textUpTo(255),
    mimeType: textUpTo(100),
    sizeBytes: sizeUpTo(PROVIDER_SEND_TURN_MAX_FILE_BYTES)
  })
])
export type AttachmentCreateUploadUrlInput = typeof AttachmentCreateUploadUrlInput.Type

export const AttachmentCreateUploadUrlResult = Schema.Struct({
  attachmentId: AttachmentId,
  relativeUrl: RelativeUrl,
  expiresAt: Schema.Finite
})
export type AttachmentCreateUploadUrlResult = typeof AttachmentCreateUploadUrlResult.Type

export const AttachmentDeleteInput = Schema.Struct({ attachmentId: AttachmentId })
export type AttachmentDeleteInput = typeof AttachmentDeleteInput.Type

export class AttachmentUploadSigningKeyError extends Schema.TaggedError<AttachmentUploadSigningKeyError>()(
  "AttachmentUploadSigningKeyError",
  { cause: OpaqueFailure }
) {
  override get message() {
    return "Failed to load the attachment upload signing key."
  }
}

const refused = { resource: AssetResource }
const failed = { resource: AssetResource, cause: OpaqueFailure }

export class AssetWorkspaceContextNotFoundError extends Schema.TaggedError<AssetWorkspaceContextNotFoundError>()(
  "AssetWorkspaceContextNotFoundError",
  refused
) {
  override get message() {
    return "Workspace context was not found."
  }
}

export class AssetWorkspaceContextResolutionError extends Schema.TaggedError<AssetWorkspaceContextResolutionError>()(
  "AssetWorkspaceContextResolutionError",
  failed
) {
  override get message() {
    return "Failed to resolve workspace context."
  }
}

export class AssetWorkspaceRootNormalizationError extends Schema.TaggedError<AssetWorkspaceRootNormalizationError>()(
  "AssetWorkspaceRootNormalizationError",
  failed
) {
  override get message() {
    return "Failed to normalize the workspace root."
  }
}

export class AssetWorkspacePathValidationError extends Schema.TaggedError<AssetWorkspacePathValidationError>()(
  "AssetWorkspacePathValidationError",
  failed
) {
  override get message() {
    return "Workspace file path must be relative to the project root."
  }
}

export class AssetPreviewTypeValidationError extends Schema.TaggedError<AssetPreviewTypeValidationError>()(
  "AssetPreviewTypeValidationError",
  refused
) {
  override get message() {
    return this.resource._tag === "media-file"
      ? "Only images, videos, HTML, and PDF files can be previewed."
      : "Only browser documents and images can be previewed."
  }
}

export class AssetWorkspaceAssetInspectionError extends Schema.TaggedError<AssetWorkspaceAssetInspectionError>()(
  "AssetWorkspaceAssetInspectionError",
  failed
) {
  override get message() {
    return this.resource._tag === "media-file"
      ? "Failed to inspect the media file."
      : "Failed to inspect the workspace asset."
  }
}

export class AssetWorkspaceAssetNotFoundError extends Schema.TaggedError<AssetWorkspaceAssetNotFoundError>()(
  "AssetWorkspaceAssetNotFoundError",
  refused
) {
  override get message() {
    return this.resource._tag === "media-file"
      ? "Media file was not found."
      : "Workspace asset was not found."
  }
}

export class AssetWorkspaceResolutionError extends Schema.TaggedError<AssetWorkspaceResolutionError>()(
  "AssetWorkspaceResolutionError",
  failed
) {
  override get message() {
    return "Failed to resolve workspace."
  }
}

export class AssetAttachmentNotFoundError extends Schema.TaggedError<AssetAttachmentNotFoundError>()(
  "AssetAttachmentNotFoundError",
  refused
) {
  override get message() {
    return "Attachment was not found."
  }
}

export class AssetProjectFaviconResolutionError extends Schema.TaggedError<AssetProjectFaviconResolutionError>()(
  "AssetProjectFaviconResolutionError",
  failed
) {
  override get message() {
    return "Failed to resolve project favicon."
  }
}

export class AssetProjectFaviconInspectionError extends Schema.TaggedError<AssetProjectFaviconInspectionError>()(
  "AssetProjectFaviconInspectionError",
  failed
) {
  override get message() {
    return "Failed to inspect the project favicon."
  }
}

export class AssetProjectFaviconNotFoundError extends Schema.TaggedError<AssetProjectFaviconNotFoundError>()(
  "AssetProjectFaviconNotFoundError",
  refused
) {
  override get message() {
    return "Project favicon was not found."
  }
}

export class AssetSigningKeyLoadError extends Schema.TaggedError<AssetSigningKeyLoadError>()(
  "AssetSigningKeyLoadError",
  failed
) {
  override get message() {
    return "Failed to load the asset signing key."
  }
}

/** Each of these errors names the resource that was asked for. */
export const AssetAccessError = Schema.Union([
  AssetWorkspaceContextNotFoundError,
  AssetWorkspaceContextResolutionError,
  AssetWorkspaceRootNormalizationError,
  AssetWorkspacePathValidationError,
  AssetPreviewTypeValidationError,
  AssetWorkspaceAssetInspectionError,
  AssetWorkspaceAssetNotFoundError,
  AssetWorkspaceResolutionError,
  AssetAttachmentNotFoundError,
  AssetProjectFaviconResolutionError,
  AssetProjectFaviconInspectionError,
  AssetProjectFaviconNotFoundError,
  AssetSigningKeyLoadError
])
export type AssetAccessError = typeof AssetAccessError.Type
