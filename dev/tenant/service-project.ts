import { jobInvoices } from './invoicing.ts';
import { ordersOf } from './purchase-orders.ts';
import { add, type ServerRecord } from './records.ts';
import { cents, sumOf, toCostCentre, toLine } from './sales-project.ts';
import type { State } from './sample/sample.ts';

/**
 * Copies files, invoices, assets, materials and prices from their own records into that of their job or quote, because
 * Service receives them as one.
 */
export function listParts(state: State, project: ServerRecord): void {
  const [Attachments, AttachmentsFolders] = filesOf(state, project['IsQuote'] ? 'quotes' : 'jobs', project['Id']);
  const [SiteAttachments, SiteAttachmentsFolders] = filesOf(state, 'sites', project['SiteID']);
  Object.assign(project, { Attachments, AttachmentsFolders, SiteAttachments, SiteAttachmentsFolders });
  if (!project['IsQuote']) project['JobInvoices'] = jobInvoices(state, project['Id']);
  for (const { Departments } of Object.values<ServerRecord>(project['Sections']))
    for (const [key, costCentre] of Object.entries<ServerRecord>(Departments)) {
      const id = Number(key);
      const Assets = state.departmentAssets.filter(({ DepartmentId }) => DepartmentId === id).map(toAsset);
      const PurchaseOrders = ordersOf(state, id);
      const Materials = materialsOf(state, id);
      const StockMaterials = itemsOf(state, id, costCentre['ItemTaxRateID']);
      const Labour = labourOf(state, id, costCentre['LabourTaxRateID']);
      Object.assign(costCentre, {
        Assets,
        Labour,
        Materials,
        StockMaterials,
        PurchaseOrders,
        Totals: totalsOf(state, id, costCentre),
      });
    }
}

function filesOf({ attachments, attachmentFolders }: State, type: string, id: number): ServerRecord[][] {
  const isOwn = ({ Type, ID }: ServerRecord) => Type === type && ID === id;
  return [
    attachments.filter(isOwn).map(({ Name, FolderID, TempName, FileType, IsEditable }) => ({
      FileName: Name,
      FolderID,
      TmpFileName: TempName,
      FileType,
      CanDelete: IsEditable,
    })),
    attachmentFolders.filter(isOwn).map(({ FolderName, FolderID, ParentID }) => ({
      FolderName,
      AttachmentFolderID: FolderID,
      ParentFolderID: ParentID,
    })),
  ];
}

const toAsset = (place: ServerRecord): ServerRecord => ({
  Id: place['AssetID'],
  DepartmentAssetID: place['DepartmentAssetId'],
  AssetTypeID: place['AssetTypeID'],
  ServiceLevelID: place['ServiceLevelID'],
  TestReadings: place['TestReadings'],
  FailurePoints: place['FailurePoints'],
  Notes: place['Notes'],
  TestResult: place['TestResult'] === -1 ? null : place['TestResult'],
  TestedEmployeeID: place['TestedEmployeeID'],
  LastTestDate: place['LastTestDate'],
});

function totalsOf(state: State, id: number, costCentre: ServerRecord): ServerRecord {
  const { Labors, Catalogs, Prebuilds, OneOffs, Memberships, Totals } = toCostCentre(state, id, costCentre);
  const { TaxExc: totals, TaxInc: totalInc } = Totals;
  const { DiscountFee = 0, SubTotal, TotalsInc } = costCentre;
  const labour = sumOf(Labors);
  const originalSubTotal = sumOf([Labors, Catalogs, Prebuilds, OneOffs, Memberships].flat()).TaxExc;
  return {
    totals,
    totalInc,
    taxPrice: cents(totalInc - totals),
    labour: labour.TaxExc,
    labourInc: labour.TaxInc,
    originalSubTotal,
    adjustedValue: (SubTotal ?? TotalsInc) == null ? 0 : cents(totals - originalSubTotal),
    discountFeeValue: cents((originalSubTotal * DiscountFee) / 100),
    discountFeePercentage: DiscountFee,
  };
}

function labourOf(state: State, costCentre: number, taxCode: number): ServerRecord[] {
  return state.salesLines
    .filter(({ CostCentre, List }) => CostCentre === costCentre && List === 'labors')
    .map(line => {
      const { Id, IsAutoCalculated, LaborTypeId, Qty, SalesTaxCode, SellPriceInc, Totals } = toLine(
        state,
        line,
        taxCode,
      );
      return {
        dbID: Id,
        id: LaborTypeId,
        name: state.labourRates.find(rate => rate['Id'] === LaborTypeId)?.['Name'],
        // Decimal text, as the server's database gives it.
        time: String(Qty),
        price: Totals.TaxInc,
        sellRateInc: SellPriceInc,
        salesTaxCodeId: SalesTaxCode,
        isAutoCalcLabour: IsAutoCalculated,
      };
    });
}

/** The items that are billed on a cost centre. The lines called `prebuilds` hold service fees, too. */
function itemsOf(state: State, costCentre: number, taxCode: number): ServerRecord[] {
  const types: Record<string, number> = { catalogs: 0, prebuilds: 1, oneOffs: -1 };
  return state.salesLines
    .filter(({ CostCentre, List }) => CostCentre === costCentre && List in types)
    .map(line => {
      const {
        Id,
        Qty,
        SellPriceInc,
        Totals,
        IsAddOnApplied,
        IsServiceFee = false,
        ...more
      } = toLine(state, line, taxCode);
      const item = more['StockItem'] ?? more['PrebuildItem'] ?? { Name: more['Description'] };
      return {
        dbID: Id,
        type: IsServiceFee ? 3 : types[line['List']],
        tarVEXId: item['Id'],
        name: item['Name'],
        partNo: item['PartNo'] ?? '',
        qty: Qty,
        price: Totals.TaxInc,
        projectLevelSalePrice: SellPriceInc,
        isAddonsApplied: IsAddOnApplied,
        isServiceFee: IsServiceFee,
        isBillable: true,
      };
    });
}

/** The materials of a cost centre: first the planned ones, then those that were used without a plan. */
function materialsOf({ salesLines, schedules, catalogue }: State, costCentre: number): ServerRecord[] {
  const materials = new Map<number, ServerRecord>();
  const count = (id: number, planned: number, used: number) => {
    const item = catalogue.find(({ Id }) => Id === id);
    if (!item) return;
    if (!materials.has(id)) materials.set(id, toMaterial(item));
    const material = materials.get(id)!;
    add(material, 'Required', planned);
    add(material, 'UpdatedRequired', planned - used);
  };
  for (const { CostCentre, List, StockItem, Total } of salesLines)
    if (CostCentre === costCentre && List === 'catalogs') count(StockItem, Total.Qty, 0);
  for (const { AssociatedId, MaterialsUsed } of schedules)
    if (AssociatedId === costCentre)
      for (const { StockItemID, Quantity } of MaterialsUsed) count(StockItemID, 0, Quantity);
  return [...materials.values()];
}

const toMaterial = ({ Id, Name, PartNo, IsImageAvailable }: ServerRecord): ServerRecord => ({
  ItemID: Id,
  ItemName: Name,
  PartNo,
  IsImageAvailable,
  Required: 0,
  UpdatedRequired: 0,
  Type: 1,
  Billable: true,
});
