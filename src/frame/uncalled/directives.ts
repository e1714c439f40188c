import type { Directive } from 'vue'

type Field = HTMLInputElement

/**
 * Typing stops at this length: `<input v-limit-to="15">`. A pasted text stays whole, so that a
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

/**
 * Puts the chosen file into a field of the scope:
 *
 *   <input type="file" v-file-model:myFile="scope">
 */
export const vFileModel: Directive<Field, object> = {
  created(chooser, { arg, value: scope }) {
    chooser.addEventListener('change', () => Reflect.set(scope, arg!, chooser.files?.[0]))
  },
}

/**
 * A check box for one id of a list, which stays sorted:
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
