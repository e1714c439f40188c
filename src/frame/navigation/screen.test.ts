/*
 * Mounts screens made by defineScreen with a controller, a template or a part of the page that
 * throws, and compares the text that is left. What decides is how far below the screen the failing
 * component stands: the template and the page directly in it count as the whole screen, anything
 * deeper only as a part.
 */
import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick, type Component } from 'vue'
import { loggerSvc } from '@/logging/loggerSvc'
import { rootState, type RootState } from '@/state/rootState'
import { defineScreen, type Controller } from './screen'
import ScreenPage from '../widgets/ScreenPage.vue'

const fails = (): never => {
  throw new Error('spoilt')
}
/**
 * The content is a slot, so it is drawn while ScreenPage renders: an error in it belongs to the
 * page, whose grandparent is the screen.
 */
const page = (content: () => unknown) => ({ render: () => h(ScreenPage, { title: 'Items' }, content) })
/**
 * As a component of its own it fails in its own render, one level below the page, and so does not
 * count as the whole screen.
 */
const row = { render: fails }
const works = (scope: RootState) => scope

// The first case is caught by the try block in setup, the next two by the error hook. In the last
// one the title 'Items' and the text 'content' stay, and the failing row adds nothing.
it.each<[string, Controller, Component, string]>([
  ['a controller that throws', fails, page(() => 'content'), 'broken'],
  ['a template that throws', works, { render: fails }, 'broken'],
  ['a template that throws within its page', works, page(fails), 'broken'],
  ['one part that throws', works, page(() => h('div', ['content', h(row)])), 'Itemscontent'],
])('survives %s', async (_, controller, template, shown) => {
  vi.spyOn(loggerSvc, 'error').mockImplementation(() => {})
  const app = createApp(defineScreen(template, controller, { render: () => 'broken' }))
  // The error hook of the screen does not return false, so Vue passes each captured error on to
  // this handler as well.
  app.config.errorHandler = () => {}
  app.config.warnHandler = () => {}
  rootState.goBack = () => {}
  const window = document.createElement('div')
  app.mount(window)
  // An error while drawing sets isBroken only during the first render; the replacement appears
  // with the update that Vue queues for it.
  await nextTick()
  expect(window.textContent).toBe(shown)
})
