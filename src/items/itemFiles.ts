import { configDataSvc } from '@/api/configDataSvc'
import { itemsServerApis } from '@/api/itemsServerApis'
import type { Supplier } from '@/documents/person'
import { stillInFront } from '@/frame/dialogs/modals'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { createScope, install } from '@/state/scope'
import { exportImportDataSvc } from '@/api/exportImportDataSvc'
import { itemDataSvc } from './itemDataSvc'
import { exportDataFormat } from './itemExport'
import type { ItemScreen } from './itemScreen'

/** Lists of items as files for spreadsheets. */
export interface ItemFiles {
  /** The suppliers give their names. */
  exportFile(suppliers: readonly Supplier[]): Promise<void>
  exportFileTemplate(): Promise<void>
  importItems(): Promise<void>
}

declare module './itemScreen' {
  interface ItemScreen extends ItemFiles {}
}

const template = () => import('@/screens/Common/importCsv.vue')
const fileName = 'Exported_Items'

/** Away from the shop there is no server to ask: the device's own copy tells of the items and of their stock. */
async function exportItems(suppliers: readonly Supplier[]): Promise<void> {
  if (configDataSvc.isOnSiteAccess()) {
    const { items } = await itemsServerApis.exportItems()
    return exportImportDataSvc.JSONToCSVConvertor(items, fileName, true)
  }
  const { itemsArray, batchesArray } = exportDataFormat(itemDataSvc.getAllItems(), suppliers)
  return exportImportDataSvc.reportJSONToCSVConvertor(itemsArray, fileName, true, '', batchesArray, 'Stocks')
}

export function itemFiles(screen: ItemScreen): ItemFiles {
  const told = (work: () => Promise<unknown>) => () => work().then(() => undefined, screen.handleError)

  const closeImportModal = () => screen.closeDialog(template)
  /** The dialog stays open until the shop has taken the file: what it refuses can be mended and chosen again. */
  const uploadFile = async (text: string) => {
    const isInFront = stillInFront()
    const { message } = (await exportImportDataSvc.uploadFile(text, 'items/import')) as { message: string }
    if (isInFront()) screen.closeModals(message)
    else showPassingNotice(message)
  }

  return {
    exportFile: (suppliers) => told(() => exportItems(suppliers))(),
    exportFileTemplate: told(async () =>
      exportImportDataSvc.saveCSVFile(await itemsServerApis.exportItemsTemplate(), 'import_items.csv'),
    ),
    importItems: () =>
      screen.openDialog(
        template,
        install(createScope(screen), {
          closeImportModal,
          importColumns: 'Its first line names the columns, as in the template.',
          uploadFile: (text: string) => told(() => uploadFile(text))(),
        }),
      ),
  }
}
