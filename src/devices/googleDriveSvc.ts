import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import {
  connectDrive,
  consentAddress,
  exchangeCode,
  type Drive,
  type GoogleClient,
  type GoogleToken,
} from '@/platform/googleDrive'
import { isOn, type ResourceSettings } from '@/documents/settingsDocument'
import { settingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { configDataSvc } from '@/api/configDataSvc'
import { loggerSvc } from '@/logging/loggerSvc'
import { popupButtons, showPopup, showPrompt } from '@/frame/dialogs/popups'

/** One picture of an item: its files in the image folder, and the ids of their copies in the Drive. */
export interface ImageRecord {
  localImage: string
  localThumbnail: string
  driveImage: string
  driveThumbnail: string
  /** Changes when the picture is replaced. */
  timestamp: number | string
}

let driveInstance: Drive | undefined

const tell = ({ title, text = '' }: { title: string; text?: string }) =>
  void showPopup({ title, text }, popupButtons.okay)

const files = () => globalThis.desktopShell!.files

function resources(): ResourceSettings {
  const section = rootState.mergedConfigurationsData?.resources
  if (!section) throw new Error('The settings of this shop name no folders for pictures')
  return section
}

const drive = () => resources().images.googleDriveIntegration

function signedIn(): Drive {
  if (!driveInstance) throw new Error('Google Drive is not connected')
  return driveInstance
}

const appFolderName = () => `${rootState.setType?.toUpperCase()}/`

function paths() {
  const { directory, rootFolder, resourceFolder, infoFolder, itemImageFolder } = resources()
  const root = directory + rootFolder
  const app = root + resourceFolder + appFolderName()
  const info = app + infoFolder
  const images = app + itemImageFolder
  return {
    folders: [root, root + resourceFolder, app, info, images],
    images,
    credentials: info + drive().credentialFile,
    token: info + drive().tokenFile,
    installedCredentials: `${directory}Kassaro/CommonResources/credentials.json`,
  }
}

const readJson = async (path: string) => JSON.parse(await (await files().read(path)).text())

async function prepareFolders(): Promise<void> {
  const { folders, credentials, installedCredentials } = paths()
  for (const folder of folders) await files().makeFolder(folder)
  if (await files().exists(credentials)) return
  loggerSvc.info('cred file doesnt exist')
  try {
    await files().write(credentials, await files().read(installedCredentials))
  } catch (error) {
    loggerSvc.error(`${error}: ${installedCredentials}`)
  }
}

/** Google shows the user a code, which is typed here; a wrong one is asked for again. None when the user gives up. */
async function askForToken(client: GoogleClient): Promise<GoogleToken | undefined> {
  globalThis.desktopShell!.openInBrowser(consentAddress(client, drive().scopes))
  for (;;) {
    const code = await showPrompt({
      title: 'Opening Google Signin Page in Browser...',
      text: 'Enter the code shown there',
    })
    if (!code) return undefined
    try {
      const token = await exchangeCode(client, code.trim())
      const content = new Blob([JSON.stringify(token)])
      files()
        .write(paths().token, content, { ownerOnly: true })
        .then(() => loggerSvc.info(`Token stored to ${paths().token}`), loggerSvc.error)
      return token
    } catch (error) {
      loggerSvc.error('Error retrieving access token')
      loggerSvc.error(error)
    }
  }
}

/** Into the section in force, which a terminal may have of its own; the shop's document is what is saved. */
async function saveFolderId(id: string): Promise<void> {
  drive().itemImageFolderId = id
  try {
    await settingsDataSvc.updateSettings((settings) => {
      const ownSections = settings.terminals[APPCONFIG.terminalAppName ?? '']
      const section = ownSections?.resources ?? settings.resources!
      section.images.googleDriveIntegration.itemImageFolderId = id
    })
    loggerSvc.info(`drive folder updated to settings: ${id}`)
  } catch (error) {
    loggerSvc.error(error)
    tell({ title: 'Error', text: 'Failed to update Folder Id in Settings' })
  }
}

async function createDriveFolder(connection: Drive): Promise<void> {
  try {
    const mimeType = 'application/vnd.google-apps.folder'
    const id = await connection.create({ name: `KZ_${appFolderName()}`, mimeType })
    await connection.share(id, { type: 'anyone', role: 'reader' })
    await saveFolderId(id)
  } catch (error) {
    loggerSvc.error(error)
    tell({ title: 'Error', text: 'Creating Google Drive Folder Failed' })
  }
}

/** A name from a document must not lead out of the image folder. */
const isPlainName = (name: string) => !/[\\/]|\.\./.test(name)

async function imagesOfItems(): Promise<ImageRecord[]> {
  const maindb = kassaroPouchSvc.getThisLocalPouchDB('maindb')
  const items = (await maindb?.range<{ info?: { images?: ImageRecord[] } }>('item_', 'item_\uffff')) ?? []
  return items
    .flatMap(({ info }) => info?.images ?? [])
    .filter((image) => image.driveImage && image.driveThumbnail && image.localImage && image.localThumbnail)
}

async function downloadMissing(connection: Drive, fileId: string, name: string): Promise<void> {
  if (!isPlainName(name)) return
  const path = paths().images + name
  try {
    if (await files().exists(path)) return
    await googleDriveSvc.downloadFile(connection, fileId, path)
    loggerSvc.info(`downloaded: ${path}`)
  } catch (error) {
    loggerSvc.error(error)
  }
}

/** Pictures of items: files on the computer, mirrored to one folder of the shop's Google Drive. */
export const googleDriveSvc = {
  /** For callers to come: where the pictures lie on this machine. */
  getItemImageFolder: (): string => paths().images,
  isGoogleDriveEnabled: (): boolean => isOn(drive().enable),

  /**
   * For callers to come: address of the item's current picture, or of the shop's default one; empty when none is to
   * be shown.
   */
  getItemImage({ images }: { images?: ImageRecord | ImageRecord[] }): string {
    const settings = rootState.mergedConfigurationsData?.resources?.images
    if (!settings || !isOn(settings.enable)) return ''
    if (configDataSvc.isTerminalAppNew() && !googleDriveSvc.isGoogleDriveEnabled()) return ''
    const current = Array.isArray(images) ? images.at(-1) : images
    if (current?.localThumbnail) return `${paths().images}${current.localThumbnail}?${current.timestamp}`
    return isOn(settings.showDefaultImage) ? settings.defaultImage : ''
  },

  /** Signs in, and makes the Drive folder the first time. */
  async initAuth(forceInit = false): Promise<void> {
    if (!forceInit && !googleDriveSvc.isGoogleDriveEnabled())
      return loggerSvc.info('googleDriveIntegration is disabled')
    let client: GoogleClient
    try {
      client = (await readJson(paths().credentials)).installed
    } catch (error) {
      loggerSvc.error('Error loading client secret file:')
      loggerSvc.error(error)
      return tell({
        title: 'Google Drive Error',
        text: "API Credential File is not available\nImage Upload won't work",
      })
    }
    const token = await readJson(paths().token).catch(() => askForToken(client))
    if (!token) return
    driveInstance = connectDrive(client, token)
    if (googleDriveSvc.isGoogleDriveEnabled() && !drive().itemImageFolderId)
      await createDriveFolder(driveInstance)
  },

  /** For callers to come: the next `initAuth` asks for a sign-in. */
  async deleteAuth(): Promise<void> {
    if (await files().exists(paths().token)) await files().delete(paths().token)
  },

  /** For callers to come: a picture for all tills; resolves with its id. */
  async uploadFileInItemImageFolder(fileName: string): Promise<string> {
    const folderId = drive().itemImageFolderId
    if (!folderId) {
      tell({ title: 'Error', text: 'Image folder id is not available yet.' })
      return ''
    }
    const content = await files().read(paths().images + fileName)
    return signedIn().create({ name: fileName, parents: [folderId] }, content)
  },

  /** For callers to come: takes a picture away from all tills. */
  deleteFileFromItemImageFolder: async (fileId: string): Promise<void> => signedIn().delete(fileId),

  /** Under a name of its own until it is complete, because a file that exists counts as downloaded. */
  async downloadFile(connection: Drive, fileId: string, downloadPath: string): Promise<string> {
    const unfinished = `${downloadPath}.part`
    await files().write(unfinished, await connection.download(fileId))
    await files().rename(unfinished, downloadPath)
    return downloadPath
  },

  /** For callers to come: fetches the pictures that this machine lacks. */
  async downloadImagesForItems(): Promise<void> {
    if (!driveInstance) await googleDriveSvc.initAuth()
    if (!driveInstance) return
    for (const { driveImage, localImage, driveThumbnail, localThumbnail } of await imagesOfItems()) {
      void downloadMissing(driveInstance, driveImage, localImage)
      void downloadMissing(driveInstance, driveThumbnail, localThumbnail)
    }
    tell({ title: 'Images will be downloaded in background' })
  },

  /** For callers to come: lets somebody else add pictures. */
  async giveDriveFolderWritePermissionToUser(emailAddress: string): Promise<void> {
    const folderId = drive().itemImageFolderId
    if (!emailAddress) return tell({ title: 'Invalid Email Address' })
    if (!folderId) return tell({ title: 'Folder Id not yet set. Please Authenticate First' })
    try {
      await signedIn().share(folderId, { type: 'user', role: 'writer', emailAddress })
      tell({ title: `Drive Permission Updated Successfully for : ${emailAddress}` })
    } catch (error) {
      loggerSvc.error(`${folderId} sharing to ${emailAddress}`)
      loggerSvc.error(error)
      tell({ title: 'Failed to give Permission Access' })
    }
  },

  /** For callers to come: who may see or change a picture. */
  getSharingInfo: async (fileId: string): Promise<unknown> => signedIn().permissions(fileId),
}

/** After login, when the settings are there; does nothing outside the desktop shell. */
export async function startGoogleDriveSvc(): Promise<void> {
  if (!configDataSvc.isDesktopShellApp() || !rootState.mergedConfigurationsData?.resources) return
  await prepareFolders()
  await googleDriveSvc.initAuth()
}
