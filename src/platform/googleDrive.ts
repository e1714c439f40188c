/** The part of a credential file that names the shop's own access to Google's services. */
export interface GoogleClient {
  client_id: string
  client_secret: string
  redirect_uris: string[]
}

export interface GoogleToken {
  access_token: string
  /** Brings a new access token when the old one has run out. */
  refresh_token?: string
}

export interface DriveFile {
  name: string
  mimeType?: string
  parents?: string[]
}

export interface DrivePermission {
  type: 'anyone' | 'user'
  role: 'reader' | 'writer'
  emailAddress?: string
}

const files = 'https://www.googleapis.com/drive/v3/files'
const uploads = 'https://www.googleapis.com/upload/drive/v3/files'

/** Where the user allows the access; the page then shows a code for `exchangeCode`. */
export const consentAddress = ({ client_id, redirect_uris }: GoogleClient, scopes: string[]): string =>
  `https://accounts.google.com/o/oauth2/v2/auth?${new URLSearchParams({
    access_type: 'offline',
    response_type: 'code',
    client_id,
    redirect_uri: redirect_uris[0] ?? '',
    scope: scopes.join(' '),
  })}`

async function checked(reply: Response): Promise<Response> {
  if (reply.ok) return reply
  const { error } = await reply.json().catch(() => ({}))
  throw new Error(error?.message ?? error ?? `Google Drive answered with status ${reply.status}`)
}

async function askForToken(client: GoogleClient, grant: Record<string, string>): Promise<GoogleToken> {
  const { client_id, client_secret } = client
  const body = new URLSearchParams({ client_id, client_secret, ...grant })
  return (await checked(await fetch('https://oauth2.googleapis.com/token', { method: 'POST', body }))).json()
}

export const exchangeCode = (client: GoogleClient, code: string): Promise<GoogleToken> =>
  askForToken(client, {
    grant_type: 'authorization_code',
    code,
    redirect_uri: client.redirect_uris[0] ?? '',
  })

export type Drive = ReturnType<typeof connectDrive>

/** Every call fails with the message that Drive gives. */
export function connectDrive(client: GoogleClient, { access_token, refresh_token }: GoogleToken) {
  let accessToken = access_token

  const send = (address: string, method: string, body?: Blob) =>
    fetch(address, { method, body, headers: { Authorization: `Bearer ${accessToken}` } })

  async function call(address: string, method = 'GET', body?: Blob): Promise<Response> {
    const reply = await send(address, method, body)
    if (reply.status !== 401 || !refresh_token) return checked(reply)
    accessToken = (await askForToken(client, { grant_type: 'refresh_token', refresh_token })).access_token
    return checked(await send(address, method, body))
  }

  const json = (record: object) => new Blob([JSON.stringify(record)], { type: 'application/json' })

  return {
    /** Without content it is a folder or an empty file. Resolves with the new id. */
    async create(file: DriveFile, content?: Blob): Promise<string> {
      const reply = content
        ? await call(`${uploads}?uploadType=multipart&fields=id`, 'POST', related(json(file), content))
        : await call(`${files}?fields=id`, 'POST', json(file))
      return (await reply.json()).id
    },
    download: async (fileId: string): Promise<Blob> => (await call(`${files}/${fileId}?alt=media`)).blob(),
    delete: async (fileId: string): Promise<void> => void (await call(`${files}/${fileId}`, 'DELETE')),
    share: async (fileId: string, permission: DrivePermission): Promise<void> =>
      void (await call(`${files}/${fileId}/permissions`, 'POST', json(permission))),
    permissions: async (fileId: string): Promise<unknown> =>
      (await call(`${files}/${fileId}/permissions`)).json(),
  }
}

/** Both parts in one body, as Drive wants a file and what it is called. */
function related(...parts: Blob[]): Blob {
  const boundary = `part-${crypto.getRandomValues(new Uint32Array(4)).join('-')}`
  const body = parts.flatMap((part) => [
    `--${boundary}\r\nContent-Type: ${part.type || 'application/octet-stream'}\r\n\r\n`,
    part,
    '\r\n',
  ])
  return new Blob([...body, `--${boundary}--`], { type: `multipart/related; boundary=${boundary}` })
}
