declare global {
  /** What the desktop shell offers; it stands on the page before the app's own scripts run. Absent elsewhere. */
  var desktopShell: DesktopShell | undefined
}

export interface DesktopShell {
  /** Folder of the shell's executable, ending with a separator. */
  folder: string
  files: DesktopFiles
  printing: DesktopPrinting
  /** Opens the port and cuts what comes into lines of UTF-8 text. Nothing is reported after it was closed. */
  openSerialPort: (settings: SerialPortSettings, events: SerialPortEvents) => { close: () => void }
  /** Of all network interfaces, one after the other. */
  networkAddresses: () => Promise<NetworkAddress[]>
  /** In the browser of the computer, outside the shell. */
  openInBrowser: (address: string) => void
  /** Ends the app. */
  quit: () => void
  /** While somebody listens, an exception of the shell itself does not end its process. */
  onUncaughtException: (listener: (error: unknown) => void) => void
}

export interface NetworkAddress {
  address: string
  family: 'IPv4' | 'IPv6'
  /** Hardware address of the interface. */
  mac: string
  /** Reached from this computer only. */
  internal: boolean
}

export interface DesktopFiles {
  /** Writes UTF-8 text at the end of the file, which is made when missing. */
  append: (path: string, text: string) => Promise<void>
  rename: (path: string, newPath: string) => Promise<void>
  delete: (path: string) => Promise<void>
  exists: (path: string) => Promise<boolean>
  read: (path: string) => Promise<Blob>
  /** With `ownerOnly` no other user of the computer can read the file. */
  write: (path: string, content: Blob, options?: { ownerOnly: boolean }) => Promise<void>
  /** Names of what is in the folder, sorted. */
  list: (folder: string) => Promise<string[]>
  /** Leaves a folder that exists as it is. */
  makeFolder: (path: string) => Promise<void>
}

export interface SerialPortSettings {
  path: string
  baudRate: number
  dataBits: number
  stopBits: number
  parity: string
}

export interface SerialPortEvents {
  opened: () => void
  line: (text: string) => void
  /** Failing to open included. */
  failed: (error: unknown) => void
}

export interface DesktopPrinting {
  /** Names of the installed printers. */
  printers: () => Promise<string[]>
  /**
   * Opens a page of the shell's own folder and settles when it has loaded. The page's data stands in its address,
   * so the page must come from the disk: web servers refuse addresses as long as an ordinary bill's.
   */
  open: (address: string, window: PrintWindowRequest) => Promise<PrintWindow>
  /** The window in which the asking page stands. */
  ownWindow: PrintWindow
  /** Makes a PDF of a page given as markup, in the shell's working folder; settles with the path of the file. */
  writePdf: (markup: string, fileName: string, page: PdfPage) => Promise<string>
}

export interface PdfPage {
  format: 'A4'
  orientation: 'landscape' | 'portrait'
}

export interface PrintWindowRequest {
  show: boolean
  /** Both in pixels. */
  width: number
  height: number
}

export interface PrintWindow {
  /** Settles when the printer has taken the job: one copy. */
  print: (options: PrintOptions) => Promise<void>
  close: () => void
}

export interface PrintOptions {
  printer: string
  headerFooterEnabled: boolean
  landscape?: boolean
  /** 0 the printer's own margins, 1 none. */
  marginsType?: 0 | 1
}
