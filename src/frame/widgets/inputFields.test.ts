/*
 * Mounts input fields and a select inside a form element and checks what typing leaves in the
 * model, in the element and in the form's validity. `formWith` ties the field to reactive state,
 * so a value it gives is drawn back into it, and `type` sends the events.
 */
import { mount } from '@vue/test-utils'
import { describe, expect, it } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { DateInputField, DigitsInputField, ItemInputField, NumberInputField } from './inputFields'
import SelectField from './SelectField.vue'

/** A form with one field bound to `form.value`. */
function formWith(field: unknown, form: { value?: unknown }, props: object = {}) {
  const state = reactive(form)
  const bound = () =>
    h(
      field as never,
      { ...props, modelValue: state.value, 'onUpdate:modelValue': (value: unknown) => (state.value = value) },
      () => [1, 2].map((id) => h('option', { value: id }, `Unit ${id}`)),
    )
  const wrapper = mount(defineComponent(() => () => h('form', bound())))
  const input = wrapper.find<HTMLInputElement>('.input')
  return { state, input, isValid: () => (wrapper.element as HTMLFormElement).checkValidity() }
}

/**
 * `setValue` sends no `beforeinput`, yet `vLimitChar` takes the text it falls back on from that
 * event, so it has to go first.
 */
async function type(input: ReturnType<typeof formWith>['input'], text: string) {
  input.element.dispatchEvent(new Event('beforeinput'))
  await input.setValue(text)
}

describe('a field gives its model', () => {
  it.each([
    ['a number', NumberInputField, '12.5', 12.5],
    ['nothing for an emptied number', NumberInputField, '', undefined],
    ['an emptied text', ItemInputField, '', ''],
    ['the start of the chosen day', DateInputField, '2027-03-31', new Date(2027, 2, 31)],
    ['nothing for an emptied date', DateInputField, '', undefined],
    ['all digits with the zeros in front', DigitsInputField, '0012 3456-7890 12345', '00123456789012345'],
    ['an id of the kind that the options have', SelectField, '2', 2],
  ])('%s', async (_, field, typed, expected) => {
    // Starting from 1 proves that emptying a field really writes `undefined` to the model.
    const { state, input } = formWith(field, { value: 1 })
    await type(input, typed)
    expect(state.value).toEqual(expected)
  })
})

it('shows the calendar day of a stored moment', () => {
  // East of Greenwich, local midnight is still the day before in UTC: at +05:30 this text begins
  // with 2027-03-30, so its first ten characters aren't the day to show.
  const stored = new Date(2027, 2, 31).toISOString()
  expect(formWith(DateInputField, { value: stored }).input.element.value).toBe('2027-03-31')
})

it('gives the text before it back when a text grows over its limit', async () => {
  const { state, input } = formWith(DigitsInputField, { value: '12345' }, { limit: 5 })
  await type(input, '123456')
  // A model that kept five digits could still stand beside a field showing six, so both are
  // compared.
  expect([state.value, input.element.value]).toEqual(['12345', '12345'])
  await type(input, '12 34-5')
  expect(state.value).toBe('12345')
})

it('keeps its form invalid while a required value is missing', async () => {
  const { input, isValid } = formWith(ItemInputField, {}, { required: true })
  expect(isValid()).toBe(false)
  await type(input, 'a')
  expect(isValid()).toBe(true)
})
