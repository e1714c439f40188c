/*
 * Runs a small HTTP server for tests on a free local port. Requests are recorded in `asked` and
 * answered from `answers` or with an empty success, while `notices` stays open as an event stream
 * that `push` writes to. The returned `settings` point the code under test here.
 */
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { CompanionEndPoint } from '@/documents/customerApp'
import type { CustomerAppSettings } from '@/documents/settingsDocument'
import type { CompanionNotice } from '@/intake/companion/nuvikSSESvc'

interface Asked {
  endPoint: string
  device: { id: string; token: string; version: string }
  param: Record<string, unknown>
}

type Answers = Partial<Record<CompanionEndPoint, (param: Asked['param']) => object>>

/** Every endpoint under its own name. */
const endPoints = new Proxy({} as CustomerAppSettings['endPoints'], { get: (_, name) => name })

/** A small stand-in for the companion app's service. It takes everything that `answers` does not speak of. */
export async function openCompanionApp(answers: Answers = {}) {
  const asked: Asked[] = []
  const listeners = new Set<ServerResponse>()
  const server = createServer(async (request, response) => {
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Allow-Headers', 'Content-Type')
    // "/notices?id=1" becomes "notices".
    const endPoint = request.url!.slice(1).split('?')[0]!
    // A preflight has no body, so it must end before the JSON is parsed.
    if (request.method === 'OPTIONS') return void response.end()
    if (endPoint === 'notices') {
      response.writeHead(200, { 'Content-Type': 'text/event-stream' }).write('data: {"type":"welcome"}\n\n')
      return void listeners.add(response)
    }
    const parts = await request.toArray()
    const body = JSON.parse(Buffer.concat(parts).toString())
    asked.push({ endPoint, ...body })
    const answer = answers[endPoint as CompanionEndPoint]?.(body.param)
    response.setHeader('Content-Type', 'application/json')
    // The answer is spread last, so its fields replace these defaults; without one, the defaults
    // stand.
    response.end(JSON.stringify({ data: null, error: '', message: '', status: 200, ...answer }))
  })
  // Port 0 lets the system choose, so the address is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const apiUrl3 = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return {
    asked,
    settings: { apiUrl3, endPoints, bFetchNickNameFromServer: true } satisfies CustomerAppSettings,
    push: (notice: CompanionNotice) => {
      for (const listener of listeners) listener.write(`data: ${JSON.stringify(notice)}\n\n`)
    },
    close() {
      // Event streams do not end by themselves and would keep the server from closing.
      server.closeAllConnections()
      server.close()
    },
  }
}
