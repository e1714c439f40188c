import { h, type FunctionalComponent, type InputHTMLAttributes } from 'vue'
import type { FieldRow } from './FieldFrame.vue'
import InputField from './InputField.vue'

type FieldProps<Value> = Omit<InputHTMLAttributes, 'value'> &
  FieldRow & {
    modelValue?: Value | null
    /** The longest text it takes. */
    limit?: number
    /** What a field without a model shows. */
    value?: string
  }

const field = <Value>(fixed: { type: string; digits?: boolean }) => {
  const component: FunctionalComponent<
    FieldProps<Value>,
    { 'update:modelValue': (value: Value | undefined) => void }
  > = (props, { slots }) => h(InputField, { ...(props as object), ...fixed }, slots)
  component.inheritAttrs = false
  return component
}

/** `<ItemInputField v-model="item.name" display-text="Name" :icon="cubeOutline" required />` */
export const ItemInputField = field<string>({ type: 'text' })

/** The model is a number, absent while empty: `<NumberInputField v-model="tax.percent" display-text="Rate" icon-str="%" />` */
export const NumberInputField = field<number>({ type: 'number' })

/**
 * For numbers that name something (IMEI, account, Aadhaar, pin code): a text, so that zeros in front and every digit
 * stay. `<DigitsInputField v-model="customer.pin_code" display-text="Pin Code" :limit="6" />`
 */
export const DigitsInputField = field<string>({ type: 'text', digits: true })

/** Takes a date or its ISO text and gives a date: `<DateInputField v-model="batch.expiry" display-text="Expiry" />` */
export const DateInputField = field<Date | string>({ type: 'date' })

/** `<DatetimeInputField v-model="sale.saleDateTime" display-text="Sale time" />` */
export const DatetimeInputField = field<Date | string>({ type: 'datetime-local' })

/** `<EmailInputField v-model="customer.email" display-text="Email" />` */
export const EmailInputField = field<string>({ type: 'email' })

/** `<PhoneInputField v-model="customer.phone_number" display-text="Phone" :limit="phoneNoRestrictLim" />` */
export const PhoneInputField = field<string>({ type: 'tel' })

/** `<InputPasswordField v-model="mailbox.password" display-text="Password" autocomplete="new-password" />` */
export const InputPasswordField = field<string>({ type: 'password' })
