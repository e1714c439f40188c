import { expect, it } from 'vitest'

/** From the ground up: a folder imports only from those before it. */
const order = [
  ...['state', 'platform', 'documents', 'sharedRules', 'logging', 'frame', 'databases', 'api'],
  ...['connection', 'settings', 'receipts', 'printing', 'items', 'people', 'credit', 'sales'],
  ...['purchasing', 'returns', 'restaurant', 'intake', 'crm', 'reports', 'dashboard', 'expenses'],
  ...['notes', 'devices', 'home', 'screens'],
]

const files = import.meta.glob<string>(['./*/**/*.{ts,vue}', '!./**/*.test.ts', '!./testing/**'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

it('has no folder that imports from one above it', () => {
  const climbing = Object.entries(files).flatMap(([file, text]) => {
    const floor = order.indexOf(file.split('/')[1]!)
    const imports = [...text.matchAll(/from '@\/(\w+)\/.*'/g)]
    return imports.filter(([, folder]) => floor < order.indexOf(folder!)).map(([line]) => `${file}: ${line}`)
  })
  expect(climbing).toEqual([])
})

const serverFiles = import.meta.glob<string>(['../server/**/*.ts', '!**/*.test.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

it('has a server that runs nothing of the client but documents and shared rules', () => {
  const taken = Object.entries(serverFiles).flatMap(([file, text]) => {
    const imports = [...text.matchAll(/^import (?!type)[^']*'@\/(\w+)\/.*'/gm)]
    return imports
      .filter(([, folder]) => !['documents', 'sharedRules'].includes(folder!))
      .map(([line]) => `${file}: ${line}`)
  })
  expect(taken).toEqual([])
})
