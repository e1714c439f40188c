const small = [
  ...['', 'One', 'Two', 'Three', 'Four', 'Five', 'Six', 'Seven', 'Eight', 'Nine', 'Ten', 'Eleven', 'Twelve'],
  ...['Thirteen', 'Fourteen', 'Fifteen', 'Sixteen', 'Seventeen', 'Eighteen', 'Nineteen'],
]
const tens = ['', '', 'Twenty', 'Thirty', 'Forty', 'Fifty', 'Sixty', 'Seventy', 'Eighty', 'Ninety']

const belowHundred = (value: number) =>
  value < 20 ? [small[value]] : [tens[Math.floor(value / 10)], small[value % 10]]

/** The whole rupees of an amount in Indian numbering, each word followed by a blank; empty from 100 crores on. */
export function convertNumberToWords(amount: number | string): string {
  const rupees = Math.abs(parseInt(String(amount).replace(/,/g, ''), 10)) || 0
  if (rupees >= 1e9) return ''
  const scaled = (value: number, scale: string) => (value ? [...belowHundred(value), scale] : [])
  const rest = rupees % 100
  const words = [
    ...scaled(Math.floor(rupees / 1e7), 'Crores'),
    ...scaled(Math.floor(rupees / 1e5) % 100, 'Lakhs'),
    ...scaled(Math.floor(rupees / 1e3) % 100, 'Thousand'),
    ...scaled(Math.floor(rupees / 100) % 10, rest > 20 && rest % 10 ? 'Hundred and' : 'Hundred'),
    ...belowHundred(rest),
  ]
  return words.map((word) => word && `${word} `).join('')
}

/** The fraction is told in figures: there are no words for it. */
export function totalInWords(total: number): string {
  const words = convertNumberToWords(total)
  const fraction = Math.round((Math.abs(total) % 1) * 100)
  return words && `${words}${fraction ? `and ${fraction}/100 ` : ''}only`
}
