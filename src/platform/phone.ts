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
  /** Opens the camera; resolves with the text of the code, empty when nothing was scanned. */
  scanBarcode?: () => Promise<string>
  onBackButton: (listener: () => void) => void
  files?: PhoneFiles
  /** Calls at once; settles when the call was placed or could not be. */
  call?: (number: string) => Promise<void>
  /** The two composers open with the message; the user sends it. */
  composeSms?: (number: string, text: string) => Promise<void>
  composeEmail?: (mail: { to: string; subject: string; body: string }) => Promise<void>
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
  hasScanner: (): boolean => !!globalThis.phoneShell?.scanBarcode,
  /** Empty without a code, whatever the reason. */
  scanBarcode: async (): Promise<string> =>
    (await globalThis.phoneShell?.scanBarcode?.().catch(() => '')) ?? '',
  /** A browser knows no address of its own: then nothing is searched on the network. */
  ipAddress: async (): Promise<string | undefined> => globalThis.phoneShell?.ipAddress?.(),
}

export const onHardwareBack = (listener: () => void): void => globalThis.phoneShell?.onBackButton(listener)
