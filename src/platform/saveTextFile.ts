/** Phones keep the file in the app's own folder, whose file system knows no colon; others download it. */
export async function saveTextFile(text: string, name: string): Promise<void> {
  const phoneFiles = globalThis.phoneShell?.files
  if (phoneFiles) {
    const phoneName = name.replace(/:/g, '.')
    await phoneFiles.delete(phoneName).catch(() => {})
    return phoneFiles.append(phoneName, text)
  }
  const url = URL.createObjectURL(new Blob([text], { type: 'text/plain;charset=utf-8' }))
  const link = Object.assign(document.createElement('a'), { href: url, download: name })
  link.click()
  setTimeout(() => URL.revokeObjectURL(url), 60_000)
}
