import type { Directive } from 'vue'

type Field = HTMLInputElement

/**
 * For callers to come: typing stops at this length: `<input v-limit-to="15">`. A pasted text stays whole, so that a
 * number which is too long is seen and not cut to a wrong one.
 */
export const vLimitTo: Directive<Field, number> = {
  created(field, { value: limit }) {
    field.addEventListener('beforeinput', (event) => {
      const isTyped = event.inputType === 'insertText'
      const replacesText = field.selectionStart !== field.selectionEnd
      if (isTyped && !replacesText && field.value.length === limit) event.preventDefault()
    })
  },
}

/** A text that grows longer than this gives way to the one before it: `<input v-limit-char="15" v-model="imei">`. */
export const vLimitChar: Directive<Field, number | undefined> = {
  created(field, { value: limit = Infinity }) {
    let previous = ''
    field.addEventListener('beforeinput', () => (previous = field.value))
    beforeModel(field, () => {
      const { length } = field.value
      if (length > limit && length > previous.length) field.value = previous
    })
  },
}

/** Keeps only digits, for numbers that name something and may begin with zeros: `<input v-digits v-model="pin">`. */
export const vDigits: Directive<Field, boolean | undefined> = {
  created(field, { value: isOn = true }) {
    if (isOn)
      beforeModel(field, () => {
        const digits = field.value.replace(/\D/g, '')
        if (digits !== field.value) field.value = digits
      })
  },
}

/** Captured events come first, so the model never sees the text that is corrected here. */
const beforeModel = (field: Field, correct: () => void): void =>
  field.addEventListener('input', correct, { capture: true })

/**
 * For callers to come: puts the chosen file into a field of the scope:
 *
 *   <input type="file" v-file-model:myFile="scope">
 */
export const vFileModel: Directive<Field, object> = {
  created(chooser, { arg, value: scope }) {
    chooser.addEventListener('change', () => Reflect.set(scope, arg!, chooser.files?.[0]))
  },
}

/**
 * For callers to come: a check box for one id of a list, which stays sorted:
 *
 *   <input type="checkbox" v-checkbox-group="{ myPermissions, item }">
 */
export const vCheckboxGroup: Directive<Field, { myPermissions: number[]; item: { id: number } }> = {
  created(box, { value: { myPermissions, item } }) {
    box.checked = myPermissions.includes(item.id)
    box.addEventListener('click', () => {
      const others = myPermissions.filter((id) => id !== item.id)
      const ids = box.checked ? [...others, item.id] : others
      myPermissions.splice(0, Infinity, ...ids.sort((a, b) => a - b))
    })
  },
}
