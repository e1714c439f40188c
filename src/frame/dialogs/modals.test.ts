/*
 * Follows one form through popups, other dialogs, reopening and a change of screen, to see when it
 * still counts as in front.
 */
import { expect, it, vi } from 'vitest'
import { rootState } from '@/state/rootState'
import { go } from '../navigation/navigation'
import { createModal, stillInFront } from './modals'
import { showPopup } from './popups'

it('lets a late answer close the form that asked, and no other one', async () => {
  const template = async () => ({ default: {} })
  const [form, other] = await Promise.all([
    createModal(template, rootState),
    createModal(template, rootState),
  ])
  form.show()
  const isInFront = stillInFront()
  // Popups are not in the list of dialogs, so the form's mark stays the same.
  void showPopup({ title: 'Error', text: 'Its questions are part of it' }, [])
  expect(isInFront()).toBe(true)
  other.show()
  expect(isInFront()).toBe(false)
  other.hide()
  expect(isInFront()).toBe(true)
  // Opening numbers run 1 for the form, 2 for the other, then 3 for the form reopened, which no
  // longer matches 1.
  form.hide()
  form.show()
  expect(isInFront(), 'the next record in the same dialog').toBe(false)
  form.remove()

  const isScreenInFront = stillInFront()
  await go('app.servers')
  await vi.waitFor(() => expect(isScreenInFront()).toBe(false))
})
