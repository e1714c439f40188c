/*
 * Checks that a complaint which appears in a form after it was submitted is scrolled into view,
 * even out of a closed group, and that one which appears during typing moves nothing. The form is
 * a small copy of a real one: a reactive complaint, two groups and a toggle, with scrolling
 * replaced by a spy.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { startComplaints } from './complaints'
import GroupList from './GroupList.vue'
import { ItemInputField } from './inputFields'

startComplaints()

/** A form of two groups; the field with the complaint is in the closed one. */
function openForm() {
  const form = reactive({ complaint: undefined as string | undefined })
  const groups = reactive([
    { name: 'Basic Details', show: true },
    { name: 'Bank Details', show: false },
  ])
  const field = ({ group: { name } }: { group: { name: string } }) =>
    h(ItemInputField, { displayText: name, complaint: name === 'Bank Details' ? form.complaint : undefined })
  // At most one group is open: the chosen one flips and the others close.
  const toggle = (chosen: { name: string }) => {
    for (const group of groups) group.show = group.name === chosen.name && !group.show
  }
  const wrapper = mount(() => h('form', [h(GroupList, { groups, onToggle: toggle }, { default: field })]), {
    attachTo: document.body,
  })
  const scrolled = vi.fn()
  // The spy receives the text of the field, which tells which one was scrolled to.
  for (const { element } of wrapper.findAll('.field'))
    element.scrollIntoView = () => scrolled(element.textContent)
  return { form, groups, wrapper, scrolled }
}

afterEach(() => document.body.replaceChildren())

it('brings a complaint into sight, and opens the group that hides it', async () => {
  const { form, groups, wrapper, scrolled } = openForm()
  await wrapper.find('form').trigger('submit')
  form.complaint = 'This account exists'
  await nextTick()
  await nextTick()
  expect(groups[1]!.show).toBe(true)
  // Label and complaint run together because `textContent` puts nothing between elements.
  expect(scrolled).toHaveBeenCalledWith('Bank DetailsThis account exists')
})

it('leaves the page where it is while somebody types', async () => {
  const { form, groups, wrapper, scrolled } = openForm()
  // Typing without a submit is what differs from the test above.
  await wrapper.find('input').setValue('12')
  form.complaint = 'This account exists'
  await nextTick()
  expect([groups[0]!.show, scrolled.mock.calls]).toEqual([true, []])
})
