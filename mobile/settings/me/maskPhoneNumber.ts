const masked = (digits: string) => `${digits.slice(0, 3)} **** ${digits.slice(-4)}`

/** A telephone number without its middle. One too short to have a middle stays as it is. */
export const maskPhoneNumber = (phone: string | null | undefined): string => {
  const written = (phone ?? "").trim()
  const local = written.replace(/^\+?86[\s-]*/, "").replace(/[\s-]/g, "")
  if (/^\d{11}$/.test(local)) return masked(local)
  const digits = written.replace(/\D/g, "")
  return digits.length >= 7 ? masked(digits) : written
}
