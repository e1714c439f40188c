/*
 * Express middleware that answers requests for scripts and styles directly in one folder with
 * gzip, kept in memory by path. Whatever it cannot serve, it hands to the next handler.
 */
import type { RequestHandler } from 'express'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

const pack = promisify(gzip)

/** Sends a folder's scripts and styles compressed. Each is compressed once; the build gives changed ones new names. */
export function packedScripts(folder: string): RequestHandler {
  // Holds promises rather than buffers, so requests that arrive during the compression share it.
  const packed = new Map<string, Promise<Buffer>>()
  return async (request, response, next) => {
    // One path segment without a further slash, so nothing outside the folder can be named.
    const [, type] = /^\/[\w.-]+\.(js|css)$/.exec(request.path) ?? []
    if (!type || !request.acceptsEncodings('gzip')) return next()
    const { path } = request
    if (!packed.has(path))
      packed.set(
        path,
        readFile(join(folder, path), 'utf8').then((file) => pack(file, { level: 9 })),
      )
    try {
      const script = await packed.get(path)
      response.set({ 'Content-Encoding': 'gzip', 'Cache-Control': 'public, max-age=31536000, immutable' })
      response.vary('Accept-Encoding').type(type).send(script)
    } catch {
      // A failed read must not stay in the map, or the file would be missing even after it
      // appears.
      packed.delete(path)
      next()
    }
  }
}
