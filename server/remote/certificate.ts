/*
 * Creates a self-signed certificate for localhost on first use and reads it from the folder after
 * that.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { generate } from 'selfsigned'

const years = 10 * 365 * 86_400_000

/** Kept with the shop's data: a browser that was told to trust it goes on doing so. */
export async function certificateIn(folder: string): Promise<{ key: string; cert: string }> {
  const path = join(folder, 'broker.pem')
  if (!existsSync(path)) {
    const { private: key, cert } = await generate([{ name: 'commonName', value: 'Practice broker' }], {
      keyType: 'ec',
      algorithm: 'sha256',
      notAfterDate: new Date(Date.now() + years),
      extensions: [
        {
          name: 'subjectAltName',
          altNames: [
            { type: 2, value: 'localhost' },
            { type: 7, ip: '127.0.0.1' },
          ],
        },
      ],
    })
    // The file contains the private key, so only its owner may read it.
    writeFileSync(path, `${key}\n${cert}`, { mode: 0o600 })
  }
  // One PEM text serves as both: TLS takes the block it needs from each.
  const both = readFileSync(path, 'utf8')
  return { key: both, cert: both }
}
