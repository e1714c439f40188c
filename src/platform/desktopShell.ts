declare global {
  /** What the desktop shell offers; it stands on the page before the app's own scripts run. Absent elsewhere. */
  var desktopShell: DesktopShell | undefined
}

export interface DesktopShell {
  /** Folder of the shell's executable, ending with a separator. */
  folder: string
  files: DesktopFiles
  /** While somebody listens, an exception of the shell itself does not end its process. */
  onUncaughtException: (listener: (error: unknown) => void) => void
}

export interface DesktopFiles {
  /** Writes UTF-8 text at the end of the file, which is made when missing. */
  append: (path: string, text: string) => Promise<void>
  rename: (path: string, newPath: string) => Promise<void>
  delete: (path: string) => Promise<void>
}
