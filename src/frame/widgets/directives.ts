import type { Directive } from 'vue'

type Field = HTMLInputElement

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
