import { itemsServerApis } from '@/api/itemsServerApis'
import { createScope, install } from '@/state/scope'
import { exportImportDataSvc } from './exportImportDataSvc'
import type { ItemScreen } from './itemScreen'

/** Lists of items as files for spreadsheets. */
export interface ItemFiles {
  exportFile(): Promise<void>
  exportFileTemplate(): Promise<void>
  importItems(): Promise<void>
}

declare module './itemScreen' {
  interface ItemScreen extends ItemFiles {}
}

const template = 'Common/importCsv'

export function itemFiles(screen: ItemScreen): ItemFiles {
  const told = (work: () => Promise<unknown>) => () => work().then(() => undefined, screen.handleError)

  const closeImportModal = () => screen.closeDialog(template)
  /** The dialog stays open until the shop has taken the file: what it refuses can be mended and chosen again. */
  const uploadFile = async (text: string) => {
    const { message } = (await exportImportDataSvc.uploadFile(text, 'items/import')) as { message: string }
    screen.closeModals(message)
  }

  return {
    exportFile: told(async () => {
      const { items } = await itemsServerApis.exportItems()
      await exportImportDataSvc.JSONToCSVConvertor(items, 'Exported_Items', true)
    }),
    exportFileTemplate: told(async () =>
      exportImportDataSvc.saveCSVFile(await itemsServerApis.exportItemsTemplate(), 'import_items.csv'),
    ),
    importItems: () =>
      screen.openDialog(
        template,
        install(createScope(screen), {
          closeImportModal,
          uploadFile: (text: string) => told(() => uploadFile(text))(),
        }),
      ),
  }
}
