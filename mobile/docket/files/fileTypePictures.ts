import type { CaseFileIconKind } from "./caseFileTypes"

// Drawn on a field of 116 by 116. A sheet of paper is 100 wide and as high as the field.

const sheet = (colour: string, drawing: string) =>
  `<path d="M18 2h56l24 24v78a10 10 0 0 1-10 10H28a10 10 0 0 1-10-10V12A10 10 0 0 1 28 2z" fill="#fff" stroke="#c9ced6" stroke-width="2.5"/>` +
  `<path d="M74 2v16a8 8 0 0 0 8 8h16z" fill="#e4e8ee" stroke="#c9ced6" stroke-width="2.5" stroke-linejoin="round"/>` +
  `<g fill="none" stroke="${colour}" stroke-width="6" stroke-linecap="round" stroke-linejoin="round">${drawing}</g>`

const DRAWINGS: Readonly<Record<CaseFileIconKind, string>> = {
  archive: sheet(
    "#8a6d3b",
    `<path d="M58 34v8m0 10v8m0 10v6"/><rect x="49" y="80" width="18" height="18" rx="4"/>`
  ),
  article: sheet("#2563eb", `<path d="M44 46h28M34 64h48M34 80h48M34 96h28"/>`),
  audio: sheet(
    "#9333ea",
    `<path d="M50 88V50l28-6v38"/><circle cx="42" cy="88" r="8"/><circle cx="70" cy="82" r="8"/>`
  ),
  doc: sheet("#5b6b82", `<path d="M34 48h48M34 64h48M34 80h48M34 96h28"/>`),
  evidence: sheet("#b45309", `<circle cx="54" cy="66" r="17"/><path d="M67 79l14 14"/>`),
  folder: `<path d="M6 32a10 10 0 0 1 10-10h24l12 12h48a10 10 0 0 1 10 10v46a10 10 0 0 1-10 10H16A10 10 0 0 1 6 90z" fill="#5b9bf0"/><path d="M6 50h104v40a10 10 0 0 1-10 10H16A10 10 0 0 1 6 90z" fill="#86b8f7"/>`,
  note: sheet("#ca8a04", `<path d="M36 92l4-16 32-32 12 12-32 32z"/>`),
  pdf: sheet("#dc2626", `<path d="M36 96c22-10 28-34 22-52-8 20 8 38 26 36-16-4-34 2-48 16z"/>`),
  photo: sheet("#0d9488", `<circle cx="46" cy="54" r="7"/><path d="M32 94l18-20 12 12 10-10 14 18z"/>`),
  sheet: sheet(
    "#16a34a",
    `<rect x="34" y="46" width="48" height="48" rx="4"/><path d="M34 62h48M34 78h48M56 46v48"/>`
  ),
  slide: sheet(
    "#ea580c",
    `<rect x="34" y="48" width="48" height="32" rx="4"/><path d="M58 80v14M46 96h24"/>`
  ),
  summary: sheet("#2563eb", `<path d="M36 52l5 5 9-10M36 76l5 5 9-10M62 54h20M62 78h20"/>`),
  video: sheet("#4f46e5", `<path d="M46 50l32 20-32 20z"/>`)
}

export const fileTypePicture = (kind: CaseFileIconKind): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 116 116">${DRAWINGS[kind]}</svg>`
