/*
 * Reads the sources as plain text and holds their imports against the folder order in the README.
 * Nothing is executed, so the rules rest on how an import is written.
 */
import { expect, it } from 'vitest'
import readme from '../README.md?raw'

/** From the ground up, as the README lists them: a folder imports only from those before it. */
const order = [...readme.matchAll(/^src\/(\w+\/.*)/gm)].flatMap(([, folders]) =>
  [...folders!.matchAll(/(\w+)\/(?= |$)/g)].map(([, folder]) => folder!),
)

const files = import.meta.glob<string>(['./*/**/*.{ts,vue}', '!./**/*.test.ts', '!./testing/**'], {
  query: '?raw',
  import: 'default',
  eager: true,
})
const folderOf = (file: string) => file.split('/')[1]!

it('has every folder in the README', () => {
  // The glob takes only .ts and .vue files, so `theme` is added by hand.
  const folders = new Set([...Object.keys(files).map(folderOf), 'theme'])
  // Sorted lists, not sets, are compared: a folder that the README names twice fails too.
  expect([...order].sort()).toEqual([...folders].sort())
})

it('has no folder that imports from one above it', () => {
  const climbing = Object.entries(files).flatMap(([file, text]) => {
    const floor = order.indexOf(folderOf(file))
    // A match ends at the path's closing quote, which is why the dialog pattern ends there as
    // well.
    const imports = [...text.matchAll(/(?:from|import|import\() ?'@\/(\w+)\/.*?'/g)]
    return imports
      .filter(([line, folder]) => {
        // Dialogs are loaded when they are shown.
        const isDialog = /^import\('@\/screens\/.*\.vue'$/.test(line)
        // Imports within one folder have equal positions and pass.
        return !isDialog && floor < order.indexOf(folder!)
      })
      .map(([line]) => `${file}: ${line}`)
  })
  expect(climbing).toEqual([])
})

const serverFiles = import.meta.glob<string>(['../server/**/*.ts', '!**/*.test.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

it('runs nothing that counts as uncalled', () => {
  const called = Object.entries({ ...files, ...serverFiles }).filter(
    ([file, text]) => !file.includes('/uncalled/') && /'[^'\n]*\/uncalled\/[^'\n]*'/.test(text),
  )
  expect(called.map(([file]) => file)).toEqual([])
})

it('has a server that runs nothing of the client but documents and shared rules', () => {
  const taken = Object.entries(serverFiles).flatMap(([file, text]) => {
    // Type imports are left out because they are gone at run time; `[^']*` also spans imports of
    // several lines.
    const imports = [...text.matchAll(/^import (?!type)[^']*'@\/(\w+)\/.*'/gm)]
    return imports
      .filter(([, folder]) => !['documents', 'sharedRules'].includes(folder!))
      .map(([line]) => `${file}: ${line}`)
  })
  expect(taken).toEqual([])
})
