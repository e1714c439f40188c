/*
 * Turns layout settings into one record of CSS properties per region of the printed page. Lengths
 * get their unit from small helpers, and most records then pass through a filter that drops
 * undefined values, so an absent setting adds no property. The switches for page border, logo and
 * tax row are worked out first because each steers several properties or regions. Nothing is
 * remembered between calls: the result depends on the settings alone.
 */
import type { InvoiceSettings } from './records'
import { isOn } from '@/documents/settingsDocument'

export type StyleRecord = Record<string, string | number>

/** A property whose setting is absent stays out. */
const styles = (record: Record<string, string | number | undefined>): StyleRecord =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as StyleRecord

type Size = number | string | undefined

/**
 * Only undefined is left out here: 0 becomes "0mm", which is a real size.
 */
const mm = (size: Size) => (size === undefined ? undefined : `${size}mm`)
/**
 * Zero counts as not set here, unlike in mm: 72 gives "72mm", but 0 and "0" give the fallback. The
 * fallback may be a number, such as the 0 of the logo's margin.
 */
const mmOr = <T>(size: Size, otherwise: T) => (isOn(size) ? `${size}mm` : otherwise)
/**
 * CSS has no centre float, so "center" becomes "none". Other values pass unchanged, and undefined
 * is dropped later by styles.
 */
const floating = (side: string | undefined) => (side === 'center' ? 'none' : side)

/** How the small labels of a block are drawn. */
const snippet = (type: string | undefined, hiding = ['none']) => ({
  display: hiding.includes(type ?? '') ? 'none' : 'inline-block',
  'font-weight': type === 'bold' ? 'bold' : 'auto',
})

/**
 * The result may still hold undefined for the float or the alignment, so callers pass it through
 * styles.
 */
const headBlock = (isShown: boolean, width: Size, side?: string, textAlign?: string) => ({
  width: mmOr(width, 'auto'),
  float: floating(side),
  'text-align': textAlign,
  // An unshown block keeps its room, so that the one beside it stays where it is.
  color: isShown ? 'black' : 'transparent',
  opacity: isShown ? 1 : 0,
})

/**
 * The keys are the values that borderType may take. Row lines sit on the table row, the others on
 * the cells, which also get padding. These objects are handed out uncopied, so changing one in a
 * result would change it for later calls too.
 */
const cellBorder = {
  row: { midTrStyle: { 'border-bottom': 'solid 1px gray' } },
  column: {
    midTdStyle: { 'border-left': 'solid 1px gray', 'border-right': 'solid 1px gray', padding: '1mm' },
  },
  grid: { midTdStyle: { border: 'solid 1px gray', padding: '1mm' } },
}

/** The look of each region of a receipt or invoice, by the shop's layout settings; sizes are in millimetres. */
export function invoiceStyles(settings: Partial<InvoiceSettings>) {
  // One thickness serves both frames: 0.2 draws either the page or the body with 0.2mm.
  const { bodyBorderSize, bodyWidthPerc, fontFamily } = settings
  const hasPageBorder = isOn(settings.pageBorder)
  // The page border wins: with both switched on, the body is drawn without a frame. A body border
  // also needs a thickness other than zero.
  const hasBodyBorder = isOn(settings.showBorder) && isOn(bodyBorderSize) && !hasPageBorder
  const sharesRow = isOn(settings.isTaxInSameRow)
  // Spread into both the sale summary and the tax breakdown, so that the two change their layout
  // together.
  const sums = { display: sharesRow ? 'auto' : 'block', clear: sharesRow ? 'both' : 'none' }
  // A hidden logo is made transparent and shrunk to 2px without a bottom margin, but keeps its
  // width and float.
  const showsLogo = isOn(settings.showLogo)
  // An absent or unknown borderType gives undefined here, and spreading that below adds nothing.
  // Even a known type sets just one of the two styles: "row" gives midTrStyle and no midTdStyle.
  const borders: { midTrStyle?: StyleRecord; midTdStyle?: StyleRecord } =
    cellBorder[settings.borderType as keyof typeof cellBorder]

  // The value of showTitle doubles as the title's CSS display value, so it must be one that CSS
  // knows.
  return {
    titleStyle: styles({
      'text-transform': 'uppercase',
      'text-align': 'center',
      display: isOn(settings.showTitle) ? String(settings.showTitle) : 'none',
      'font-size': mm(settings.titleFontSize),
    }),
    headStyle: styles({
      'font-size': mm(settings.headFontSize),
      'margin-bottom': mmOr(settings.spaceAfterHead, 'auto'),
    }),
    companyNameStyle: styles({ 'font-size': mm(settings.companyNameFontSize) }),
    headSnippetParentStyle: styles({ display: settings.headSnippetParentType || 'block' }),
    headSnippetStyle: snippet(settings.headSnippetType),
    logoStyle: styles({
      width: mm(settings.logoWidth),
      height: showsLogo ? mm(settings.logoHeight) : '2px',
      float: floating(settings.logoFloat),
      'margin-bottom': showsLogo ? mmOr(settings.spaceAfterLogo, 0) : 0,
      color: showsLogo ? 'black' : 'transparent',
      opacity: showsLogo ? '1' : '0',
    }),
    headCompanyStyle: styles(
      headBlock(
        isOn(settings.showCompanyInfo),
        settings.companyHeadWidth,
        settings.headCompanyFloat,
        settings.companyHeadTextAlign,
      ),
    ),
    headCustomerStyle: styles({
      ...headBlock(
        isOn(settings.showCustomerInfo),
        settings.customerHeadWidth,
        settings.headCustomerFloat,
        settings.customerHeadTextAlign,
      ),
      'margin-top': mmOr(settings.customerHeadMarginTop, 'auto'),
      clear: settings.customerHeadClear || 'none',
    }),
    infoSnippetStyle: snippet(settings.infoSnippetType),
    bodyStyle: styles({
      padding: mm(settings.padding),
      border: hasBodyBorder ? `solid ${bodyBorderSize}mm black` : 'none',
      'margin-top': mm(settings.bodyMarginTop),
      'margin-bottom': mm(settings.bodyMarginBottom),
      'margin-left': mm(settings.bodyMarginLeft),
      'margin-right': mm(settings.bodyMarginRight),
      width: bodyWidthPerc === 'auto' ? 'auto' : mmOr(bodyWidthPerc, 'auto'),
      'font-family': !fontFamily || fontFamily === 'auto' ? 'Arial' : fontFamily,
      'font-weight': settings.bodyFontWeight || 400,
    }),
    pageBorderStyle: styles({
      position: 'fixed',
      width: '99vw',
      height: '99vh',
      'margin-left': '0.5vw',
      'box-decoration-break': 'clone',
      display: hasPageBorder ? 'block' : 'none',
      border: bodyBorderSize === undefined ? undefined : `${bodyBorderSize}mm solid black`,
    }),
    midStyle: styles({ 'font-size': mm(settings.midFontSize) }),
    listStyle: styles({ 'font-weight': settings.listFontWeight || 'auto' }),
    ...borders,
    summaryStyle: { 'margin-top': '2mm' },
    saleSummaryStyle: styles({ width: mmOr(settings.saleSummaryWidth, 'auto'), ...sums }),
    summarySnippetStyle: snippet(settings.summarySnippetType),
    taxBreakStyle: styles({ width: mmOr(settings.taxBreakWidth, 'auto'), ...sums }),
    signStyle: styles({
      'margin-top': mm(settings.signTopMargin),
      'margin-bottom': mm(settings.signBottomMargin),
    }),
    signHrStyle: styles({ width: mm(settings.signLineWidth) }),
    footStyle: styles({
      'font-size': mm(settings.footNoteFontSize),
      'text-align': settings.footNoteAlign || 'center',
      margin: settings.footNoteAlign === 'center' ? 'auto' : '',
    }),
    footSnippetStyle: snippet(settings.footSnippetType, ['none', 'star']),
  }
}
