/*
 * Mounts bare inputs with the directives, whose listeners are attached on creation, then sends
 * them real DOM events and looks at what the event or the shared list has become.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { h, withDirectives } from 'vue'
import { vCheckboxGroup, vLimitTo } from './directives'

it.each([
  ['refuses a further character', 15, 'insertText', 15, false],
  ['takes the last character', 14, 'insertText', 15, true],
  ['takes a pasted text', 15, 'insertFromPaste', 15, true],
  ['lets characters be deleted', 15, 'deleteContentBackward', 15, true],
  ['knows no limit that is not a whole number', 15, 'insertText', 14.5, true],
])('a limited input %s', (_, length, inputType, limit, isTaken) => {
  const { element } = mount(() =>
    withDirectives(h('input', { value: '1'.repeat(length) }), [[vLimitTo, limit]]),
  )
  // dispatchEvent returns false only when a cancelable event was prevented; without cancelable, a
  // refused character would look taken.
  const event = new InputEvent('beforeinput', { inputType, cancelable: true })
  expect(element.dispatchEvent(event)).toBe(isTaken)
})

it('keeps the ids of ticked boxes sorted', async () => {
  const myPermissions = [3]
  const boxes = [5, 2, 3].map((id) =>
    mount(() =>
      withDirectives(h('input', { type: 'checkbox' }), [[vCheckboxGroup, { myPermissions, item: { id } }]]),
    ),
  )
  // The boxes edit one array in place: [3] becomes [3, 5], then [2, 3, 5], and unticking 3 leaves
  // [2, 5].
  for (const box of boxes) (box.element as HTMLInputElement).click()
  expect(myPermissions).toEqual([2, 5])
})
