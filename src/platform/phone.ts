declare global {
  /** What the phone's shell offers; it stands on the page before the app's own scripts run. Absent in a browser. */
  var phoneShell: PhoneShell | undefined
}

export interface PhoneShell {
  /** Settles when the shell's services can be used. */
  ready: Promise<void>
  /** "wifi", "none" or a kind of mobile network. */
  connectionType: () => string
  /** The phone's own IPv4 address in the shop's network. */
  ipAddress?: () => Promise<string | undefined>
  onBackButton: (listener: () => void) => void
  files?: PhoneFiles
}

/** The app's own folder on the phone's external storage. */
export interface PhoneFiles {
  /** Names of the files, folders left out. */
  list: () => Promise<string[]>
  /** Writes UTF-8 text at the end of the file, which is made when missing. */
  append: (name: string, text: string) => Promise<void>
  delete: (name: string) => Promise<void>
}

export const phone = {
  whenReady: async (): Promise<void> => globalThis.phoneShell?.ready,
  connectionType: (): string =>
    globalThis.phoneShell?.connectionType() ?? (navigator.onLine ? 'wifi' : 'none'),
  /** A browser knows no address of its own: then nothing is searched on the network. */
  ipAddress: async (): Promise<string | undefined> => globalThis.phoneShell?.ipAddress?.(),
}

export const onHardwareBack = (listener: () => void): void => globalThis.phoneShell?.onBackButton(listener)
