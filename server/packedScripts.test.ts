// @vitest-environment node
import express from 'express'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { closeServer, listen } from './http'
import { packedScripts } from './packedScripts'

it('sends scripts compressed to whoever can read that', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'scripts-'))
  // 8000 bytes of one repeated line, which gzip brings below the 200 checked further down.
  const script = 'sell();\n'.repeat(1000)
  writeFileSync(join(folder, 'till.js'), script)
  // The order matters: what packedScripts passes on, such as a request without gzip or a missing
  // file, falls through to the static folder.
  const server = createServer(express().use(packedScripts(folder), express.static(folder)))
  // Port 0 lets the system choose a free one, which listen reports.
  const port = await listen(server, '127.0.0.1', 0)
  const get = async (name: string, coding: string) => {
    // fetch unpacks the body itself, so the text equals the script either way; the headers tell
    // whether and how small it travelled.
    const reply = await fetch(`http://127.0.0.1:${port}/${name}`, { headers: { 'Accept-Encoding': coding } })
    const { headers, status } = reply
    return {
      status,
      packed: headers.get('content-encoding'),
      size: +headers.get('content-length')!,
      text: await reply.text(),
    }
  }
  const packed = await get('till.js', 'gzip')
  expect(packed).toMatchObject({ packed: 'gzip', text: script })
  expect(packed.size).toBeLessThan(200)
  expect(await get('till.js', 'identity')).toMatchObject({ packed: null, text: script })
  expect(await get('none.js', 'gzip')).toMatchObject({ status: 404 })
  await closeServer(server)
  rmSync(folder, { recursive: true })
})
