/*
 * Checks that the screen names in the navigation table and in the source texts lead to files that
 * exist.
 */
import { expect, it } from 'vitest'
import { isBuilt } from '@/frame/navigation'
import { navigationStates } from '@/frame/navigationStates'

/** Modules that are still to be built; of one that is begun, the templates. */
const toCome = ['Hotel/']

const screens = Object.values(navigationStates)

it('finds the template and the controller of every screen but those to come', () => {
  // A gap below a prefix in `toCome` is reported as that prefix, so many count as one. The
  // comparison also fails once nothing is missing there, and the entry has to go.
  const missing = screens
    .filter(([template, controller]) => !isBuilt(template, controller))
    .map(([template]) => toCome.find((name) => template.startsWith(name)) ?? template)
  expect([...new Set(missing)]).toEqual(toCome)
})

const sources = import.meta.glob<string>(
  ['../**/*.ts', '!../**/*.test.ts', '!../testing/**', '!../frame/navigationStates.ts'],
  { query: '?raw', import: 'default', eager: true },
)
/**
 * Only the paths are used; no template is loaded.
 */
const templates = import.meta.glob('./**/*.vue')

it('has a template for every dialog that is opened by its name', () => {
  const modules = new Set(screens.map(([template]) => template.split('/')[0]))
  // Finds single-quoted texts such as 'Sales/oneDialog'; an import path with '@' or '.' does not
  // match.
  const names = Object.values(sources).flatMap((text) => text.match(/(?<=')\w+\/[\w/]+(?=')/g) ?? [])
  const dialogs = names.filter((name) => modules.has(name.split('/')[0]!))
  expect(dialogs.filter((name) => !(`./${name}.vue` in templates))).toEqual([])
})
