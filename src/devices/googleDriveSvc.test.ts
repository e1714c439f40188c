/*
 * Drives the picture service from sign-in to upload, download and display, with the disk, the
 * browser and Google replaced by objects in memory. The service talks to them through the stubbed
 * desktopShell and fetch, and the tests then look at what the disk and the Drive hold. Sign-in
 * needs two sides at once: the service waits in a prompt while the test types the code. Disk,
 * settings and stubs are new for each test, but the service keeps its Drive connection in the
 * module from one test to the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { defaultSettings } from '@/documents/defaultSettings'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { settingsDataSvc } from '@/settings/settingsDataSvc'
import { rootState } from '@/state/rootState'
import { openLocalDatabases } from '@/testing/localDatabases'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { googleDriveSvc, startGoogleDriveSvc } from './googleDriveSvc'
import { openPopups } from '@/frame/dialogs/popups'

const app = '/shop/kz/res/PHARMACY/'
const credentials = {
  installed: { client_id: 'shop', client_secret: 's', redirect_uris: ['http://localhost'] },
}

/**
 * Content by path. A folder is an entry too, so exists answers for files and folders alike.
 */
let disk: Record<string, string>
let openedInBrowser: string[]

const desktopFiles = {
  exists: async (path: string) => path in disk,
  async read(path: string) {
    if (!(path in disk)) throw new Error(`No file ${path}`)
    return new Blob([disk[path]!])
  },
  async write(path: string, content: Blob) {
    disk[path] = await content.text()
  },
  async rename(path: string, newPath: string) {
    disk[newPath] = disk[path]!
    delete disk[path]
  },
  delete: async (path: string) => void delete disk[path],
  makeFolder: async (path: string) => void (disk[path] = ''),
}

/** Google's side: sign-in codes, an access token that has run out, and the files of one account. */
function fakeGoogle() {
  const stored: Record<string, { meta: object; content: string; shared: object[] }> = {}
  // Differs from the token that a sign-in hands out, so the first Drive call after it gets a 401
  // and passes only once the refresh token has been exchanged for this one.
  let accessToken = 'renewed'

  async function drive(method: string, url: URL, body?: Blob): Promise<Response> {
    // The path after /files gives the id and what is asked of it: /file1/permissions becomes file1
    // and permissions. A create has nothing there, so its id falls back to the default.
    const [id = '', part] = url.pathname.split('/files')[1]!.split('/').slice(1)
    if (method === 'POST' && part === 'permissions') {
      stored[id]!.shared.push(JSON.parse(await body!.text()))
      return Response.json({ id: 'permission' })
    }
    if (method === 'POST') {
      // An upload has two parts, each with a delimiter, one header line and an empty line before
      // its content. That puts the metadata at index 3 and the picture at index 7; a further
      // header line would shift both. A plain create is bare JSON at index 0.
      const texts = (await body!.text()).split('\r\n')
      const isUpload = url.pathname.startsWith('/upload')
      // Numbered by what is stored, so the folder made at sign-in is file1, as the tests expect,
      // and the first picture is file2.
      const newId = `file${Object.keys(stored).length + 1}`
      const meta = JSON.parse(isUpload ? texts[3]! : texts[0]!)
      stored[newId] = { meta, content: isUpload ? texts[7]! : '', shared: [] }
      return Response.json({ id: newId })
    }
    const file = stored[id]
    if (!file) return Response.json({ error: { message: 'File not found' } }, { status: 404 })
    if (method === 'DELETE') delete stored[id]
    return new Response(file.content)
  }

  vi.stubGlobal('fetch', async (address: string, init: RequestInit = {}) => {
    const url = new URL(address)
    if (url.pathname === '/token') {
      const grant = new URLSearchParams(String(init.body))
      if (grant.get('grant_type') === 'refresh_token') return Response.json({ access_token: accessToken })
      if (grant.get('code') !== 'right') return Response.json({ error: 'invalid_grant' }, { status: 400 })
      return Response.json({ access_token: 'old', refresh_token: 'refresh' })
    }
    const { Authorization } = init.headers as Record<string, string>
    if (Authorization !== `Bearer ${accessToken}`) return Response.json({}, { status: 401 })
    return drive(init.method ?? 'GET', url, init.body as Blob | undefined)
  })
  return stored
}

beforeEach(() => {
  disk = { '/shop/Kassaro/CommonResources/credentials.json': JSON.stringify(credentials) }
  openedInBrowser = []
  const openInBrowser = (address: string) => openedInBrowser.push(address)
  vi.stubGlobal('desktopShell', { files: desktopFiles, openInBrowser })
  APPCONFIG.runEnvironment = 'desktopShell'
  rootState.setType = 'pharmacy'
  const googleDriveIntegration = {
    enable: true,
    scopes: ['drive.file'],
    credentialFile: 'cred.json',
    tokenFile: 'token.json',
  }
  rootState.ConfigurationsData = {
    ...defaultSettings(),
    terminals: {},
    resources: {
      directory: '/shop/',
      rootFolder: 'kz/',
      resourceFolder: 'res/',
      infoFolder: 'info/',
      itemImageFolder: 'img/',
      images: { enable: true, showDefaultImage: true, defaultImage: 'none.png', googleDriveIntegration },
    },
  }
  // One object under both names: the service reads the merged settings, so a test can change
  // ConfigurationsData and the service sees it.
  rootState.mergedConfigurationsData = rootState.ConfigurationsData
  // The mock does not run the callback it is given, so a test that cares about the saved document
  // has to call it itself.
  vi.spyOn(settingsDataSvc, 'updateSettings').mockResolvedValue({} as never)
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

afterEach(() => {
  APPCONFIG.runEnvironment = 'mobileDevice'
  // Loops over a copy, so that a popup leaving the list as it closes cannot make the loop skip the
  // next one.
  for (const popup of [...openPopups]) popup.close()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

async function typeCode(code: string): Promise<void> {
  // The prompt opens only after the folders are made and the credentials read, so it has to be
  // waited for. Looking for an input passes over plain messages.
  const popup = await vi.waitUntil(() => openPopups.find(({ input }) => input))
  popup.input!.text = code
  popup.close(true)
}

async function signIn() {
  const google = fakeGoogle()
  // Not awaited yet: the start ends only after a code is typed, so waiting here would block for
  // good.
  const started = startGoogleDriveSvc()
  await typeCode('right')
  await started
  return google
}

const image = (name: string, driveImage: string) => ({
  localImage: `${name}.png`,
  localThumbnail: `${name}_small.png`,
  driveImage,
  driveThumbnail: driveImage,
  timestamp: 5,
})

it('signs in with the code that Google shows, and makes the shared folder once', async () => {
  const google = fakeGoogle()
  const started = startGoogleDriveSvc()
  // The token address answers this code with a 400, and the service asks again. The browser is
  // opened before that loop, hence one address for two codes.
  await typeCode('wrong')
  await typeCode('right')
  await started

  expect(openedInBrowser).toEqual([expect.stringContaining('access_type=offline')])
  expect(JSON.parse(disk[`${app}info/token.json`]!)).toHaveProperty('refresh_token')
  expect(google).toMatchObject({
    file1: { meta: { name: 'KZ_PHARMACY/' }, shared: [{ type: 'anyone', role: 'reader' }] },
  })
  // The service has already put the id into the settings in force. Clearing it in a copy and
  // running the saved callback on that copy shows that the callback sets it by itself.
  const saved = JSON.parse(JSON.stringify(rootState.ConfigurationsData)) as SettingsDocument
  saved.resources!.images.googleDriveIntegration.itemImageFolderId = ''
  vi.mocked(settingsDataSvc.updateSettings).mock.lastCall![0](saved)
  expect(saved.resources!.images.googleDriveIntegration.itemImageFolderId).toBe('file1')

  // The token file now spares the sign-in, and the stored folder id spares a second folder.
  await startGoogleDriveSvc()
  expect(openedInBrowser).toHaveLength(1)
  expect(Object.keys(google)).toEqual(['file1'])
})

it('prepares the folders of a shop that does not use the Drive, and asks nothing', async () => {
  // Folders and credentials are prepared before the switch is looked at, so they appear even when
  // it is off.
  rootState.ConfigurationsData!.resources!.images.googleDriveIntegration.enable = false
  await startGoogleDriveSvc()
  expect(Object.keys(disk)).toEqual(expect.arrayContaining([`${app}info/cred.json`, `${app}img/`]))
  expect([openedInBrowser, [...openPopups]]).toEqual([[], []])
})

it('carries a picture to the Drive and back, without leaving half a file', async () => {
  const google = await signIn()
  disk[`${app}img/syrup.png`] = 'picture'
  const id = await googleDriveSvc.uploadFileInItemImageFolder('syrup.png')
  expect(google[id]).toMatchObject({ meta: { name: 'syrup.png', parents: ['file1'] }, content: 'picture' })
  delete disk[`${app}img/syrup.png`]

  await openLocalDatabases()
  // One good record, one whose id the Drive does not know, and one with a valid id but a name that
  // leads out of the image folder. Only the first may leave files.
  const images = [image('syrup', id), image('lost', 'gone'), image('../../secret', id)]
  await kassaroPouchSvc.getThisLocalPouchDB('maindb')!.write([{ _id: 'item_1', info: { images } } as never])
  await googleDriveSvc.downloadImagesForItems()
  // The downloads go on after the call has returned. The thumbnail is started after its picture,
  // so it is the one to wait for.
  await vi.waitUntil(() => disk[`${app}img/syrup_small.png`])

  // The filter also matches names ending in .png.part, so the exact list shows that no unfinished
  // file stayed behind.
  const pictures = Object.keys(disk).filter((path) => path.includes('.png'))
  expect(pictures.sort()).toEqual([`${app}img/syrup.png`, `${app}img/syrup_small.png`])
  await expect(googleDriveSvc.deleteFileFromItemImageFolder('gone')).rejects.toThrow('File not found')
})

// The last picture of a list is the current one, while a light record holds a single picture
// without a list. The timestamp 5 ends the address as ?5, so a replaced picture gets a new
// address.
it.each([
  ['the current picture', { images: [image('old', '1'), image('new', '2')] }, `${app}img/new_small.png?5`],
  ['the picture of a light record', { images: image('new', '2') }, `${app}img/new_small.png?5`],
  ['the default for an empty list', { images: [] }, 'none.png'],
  ['the default for none', {}, 'none.png'],
])('shows %s', (_case, item, address) => {
  expect(googleDriveSvc.getItemImage(item)).toBe(address)
  // With pictures switched off, even the default one is withheld, whatever the item has.
  rootState.ConfigurationsData!.resources!.images.enable = false
  expect(googleDriveSvc.getItemImage(item)).toBe('')
})
