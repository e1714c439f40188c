/** The database's version that an opening without a wish finds. */
function versionOf(name: string): Promise<number> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(name)
    request.onerror = () => reject(request.error!)
    request.onsuccess = () => {
      resolve(request.result.version)
      request.result.close()
    }
  })
}

/** Waits while another tab holds the database open. Nothing when a third one was quicker. */
function raiseTo(version: number, name: string): Promise<IDBDatabase | undefined> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(name, version)
    let isMine = false
    request.onupgradeneeded = () => (isMine = true)
    request.onerror = () =>
      request.error!.name === 'VersionError' ? resolve(undefined) : reject(request.error!)
    request.onsuccess = () => {
      if (!isMine) request.result.close()
      resolve(isMine ? request.result : undefined)
    }
  })
}

/**
 * Resolves in one tab of the device at a time, with the way to end its turn; a tab that closes or crashes ends it, too.
 * The browser's own locks would do, but it has them on secure pages only, and shops serve theirs without a certificate.
 */
export async function takeTurn(name: string): Promise<() => void> {
  for (;;) {
    const turn = await raiseTo((await versionOf(name)) + 1, name)
    if (turn) return () => turn.close()
  }
}
