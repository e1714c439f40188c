/*
 * Collects the texts for the foot of a receipt in a fixed order. Each group of texts hangs on its
 * own flag in the invoice settings, and showFoot switches off all of them together.
 */
import { defaultSettings } from '@/documents/defaultSettings'
import { isOn } from '@/documents/settingsDocument'
import type { InvoiceSettings, TemplateSettings } from '@/receipts/records'

const ofNewShop = defaultSettings().invoiceSettings

/** A new shop's settings hold texts that only say what belongs there: they are not for customers. */
const written = (settings: InvoiceSettings, field: keyof typeof ofNewShop) => {
  // The fallback comes before String, or a missing setting would print as "undefined".
  const text = String(settings[field] || '')
  return text === ofNewShop[field] ? '' : text
}

function bankDetails({ bank, bankBranch, bankIFSC, bankAC }: TemplateSettings['ownersInfo']): string {
  // A label goes in only with its value: branch "Fort" and account 12 alone give "Fort, A/C 12".
  const parts = [bank, bankBranch, bankAC && `A/C ${bankAC}`, bankIFSC && `IFSC ${bankIFSC}`]
  return parts.filter(Boolean).join(', ')
}

export function footNotes({ invoiceSettings, returnPolicy, ownersInfo }: TemplateSettings): string[] {
  const notes: [keyof InvoiceSettings, ...string[]][] = [
    ['showBankDetails', bankDetails(ownersInfo), ownersInfo.bankExtraInfo],
    ['showDeclarationNote', written(invoiceSettings, 'declarationNote'), invoiceSettings.declaration_note],
    ['showAdditionalNote', written(invoiceSettings, 'additionalNote'), invoiceSettings.additional_note],
    ['showSubNote', written(invoiceSettings, 'subNote'), invoiceSettings.sub_note],
    ['showReturnPolicy', written(invoiceSettings, 'returnPolicy') || returnPolicy.policyMessage],
    ['showTnC', invoiceSettings.TnC],
  ]
  if (!isOn(invoiceSettings.showFoot)) return []
  // One flag can bring several notes; empty ones are dropped last.
  return notes
    .filter(([flag]) => isOn(invoiceSettings[flag]))
    .flatMap(([, ...texts]) => texts)
    .filter(Boolean)
}
