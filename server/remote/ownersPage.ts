import { randomBytes } from 'node:crypto'

/** Any keys of the right form will do: the practice broker takes them all. */
const keys = {
  accessKey: randomBytes(10).toString('hex').toUpperCase(),
  secretKey: randomBytes(30).toString('base64'),
}

/** The client's page as on the phone of an owner who is out of the shop's network and has a broker. */
export function ownersPage(page: string, endpoint: string): string {
  const script = `
    phoneShell = { ready: Promise.resolve(), connectionType: () => 'cellular', onBackButton() {} }
    APPCONFIG = ${JSON.stringify({ deviceConnectOptions: { endpoint, ...keys } })}
  `
  return page.replace('<head>', `<head>\n    <script>${script}</script>`)
}
