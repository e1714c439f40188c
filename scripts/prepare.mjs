import { execFileSync } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** When the file, or anything in the folder, changed last; 0 when it is not there. */
function changeTime(path) {
  if (!existsSync(path)) return 0
  const own = statSync(path)
  const inside = own.isDirectory() ? readdirSync(path).map((name) => changeTime(join(path, name))) : []
  return Math.max(own.mtimeMs, ...inside)
}

export const changed = (...paths) => Math.max(...paths.map((path) => changeTime(join(root, path))))

export function run(program, ...words) {
  try {
    execFileSync(program, words, { cwd: root, stdio: 'inherit' })
  } catch {
    console.error('That failed; the reason stands above.')
    process.exit(1)
  }
}

/** Installs the packages unless those there are as new as package-lock.json. */
export function install() {
  if (changed('node_modules/.package-lock.json') >= changed('package-lock.json')) return
  console.log('Installing packages …')
  const npm = process.env.npm_execpath
  run(...(npm ? [process.execPath, npm] : ['npm']), 'ci', '--no-audit', '--no-fund')
}

/** Builds the client unless the build is newer than everything it is made of. */
export function build() {
  const configs = ['vite.config.ts', 'vite.print.config.ts', 'vite.notes.config.ts']
  // The last one's file: a build that was broken off is made anew.
  const built = changed('dist/syncedNotes.js')
  if (built > changed('src', 'resourcesTemplates', 'public', 'index.html', 'package-lock.json', ...configs))
    return
  console.log('Building the client …')
  const vite = join('node_modules', 'vite', 'bin', 'vite.js')
  for (const config of configs) run(process.execPath, vite, 'build', '--config', config, '--logLevel', 'warn')
}
