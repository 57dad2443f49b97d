import { fileExtension } from "../../../platform/storage/files/fileExtension"

const REVIEWABLE_EXTENSIONS = ["pdf", "docx", "doc", "png", "jpg", "jpeg", "webp", "heic"]

export const isReviewableFileName = (name: string): boolean =>
  name.includes(".") && REVIEWABLE_EXTENSIONS.includes(fileExtension(name))

/** The file's name without its ending. */
export const sourceTitle = (name: string): string => name.replace(/(?<=.)\.[^.]*$/, "")
