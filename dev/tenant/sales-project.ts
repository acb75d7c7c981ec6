/*
 * Turns the stored records of a job or quote into the nested, priced shape that Sales reads.
 * Control runs from the project down through its sections and cost centres to single lines, and
 * the prices come back up: lines are priced from the price book, summed, adjusted by the discount
 * or fixed total of their cost centre, and last reduced by the membership. The functions read the
 * tenant's state and build new objects without writing to it, so the smaller ones can also be
 * called alone.
 */
import { SCHEDULE, type ServerRecord } from './records.ts';
import type { State } from './sample/sample.ts';

/** A job or quote with its prices, as Sales receives it. The tenant stores it as Service receives it. */
export function toSalesProject(state: State, project: ServerRecord, withImages: boolean): ServerRecord {
  const { customers, sites, memberships, projectStatuses, schedules } = state;
  const membership = memberships.find(({ Id }) => Id === project['MembershipId']);
  // Schedules of jobs and quotes lie in one list, so the project's id alone doesn't pick the right
  // ones. The filter below compares this type as well.
  const type = project['IsQuote'] ? SCHEDULE.quote : SCHEDULE.job;
  // SubTotal and TotalsInc count as applied even at 0, while a DiscountFee of 0 doesn't. The keys
  // of Departments become numbers because toCostCentre finds its lines by strict comparison.
  // Object.entries yields integer keys in ascending order, so DisplayOrder follows the ids: 7 and
  // 12 get 1 and 2, whichever was added first.
  return {
    Id: project['Id'],
    CompanyId: project['CompanyId'],
    Type: project['Type'],
    Description: project['Notes'],
    Notes: project['JobNotes'],
    DateIssued: project['DateIssued'],
    DueDate: project['DueDate'],
    TechnicianId: project['Technician'],
    OrderNo: project['OrderNo'],
    RequestNo: project['RequestNo'],
    Tags: project['Tags'],
    ItemTaxCodeId: project['ItemTaxCodeId'] ?? 0,
    LabourTaxCodeId: project['LabourTaxCodeId'] ?? 0,
    MembershipId: membership?.['Id'] ?? 0,
    MembershipDiscount: membership?.['Discount'] ?? 0,
    IsMembershipApplied: !!membership,
    IsDiscountFeeApplied: Object.values<ServerRecord>(project['Sections'])
      .flatMap(({ Departments }) => Object.values<ServerRecord>(Departments))
      .some(({ DiscountFee, SubTotal, TotalsInc }) => DiscountFee || SubTotal != null || TotalsInc != null),
    PricingTierId: 1,
    ProjectManager: {
      Name: project['ProjectManagerName'],
      PrimaryContact: { CellPhone: project['ProjectManagerMobile'] },
    },
    Salesperson: { Name: project['SalespersonName'] },
    PrimaryContact: project['PrimaryContact'],
    PrimaryContactEmail: project['PrimaryContactEmail'],
    PrimaryContactPhone: project['PrimaryContactPhone'],
    PrimaryContactMobile: project['PrimaryContactMobile'],
    SiteContact: project['SiteContact'],
    SiteContactPhone: project['SitePhone'],
    SiteContactMobile: project['SiteMobile'],
    Status: { Name: projectStatuses.find(({ ID }) => ID === project['Status'])?.['Name'] ?? '' },
    CustomerDetails: customers.find(({ Id }) => Id === project['CustomerID']),
    SiteDetails: sites.find(({ Id }) => Id === project['SiteID']),
    Schedules: schedules
      .filter(({ ProjectId, ScheduleType }) => ProjectId === project['Id'] && ScheduleType === type)
      .map(({ Id, AssociatedId, Blocks }) => {
        // Job cards are left out of both the list and the sum: blocks of 2 and 3 hours plus a job
        // card of 4 give TotalHours 5.
        const planned: ServerRecord[] = Blocks.filter(({ IsJobCard }: ServerRecord) => !IsJobCard);
        const TotalHours = planned.reduce((sum, { Hours }) => sum + Hours, 0);
        return { Id, CostCenterID: AssociatedId, TotalHours, Blocks: planned };
      }),
    Sections: Object.entries<ServerRecord>(project['Sections']).map(([id, section], at) => ({
      Id: Number(id),
      SectionName: section['SectionName'],
      IsVariation: section['IsSectionVariational'],
      DisplayOrder: at + 1,
      CostCenters: Object.entries<ServerRecord>(section['Departments']).map(([id, department], at) => ({
        ...discounted(toCostCentre(state, Number(id), department, withImages), membership?.['Discount']),
        DisplayOrder: at + 1,
      })),
    })),
  };
}

/** A membership reduces every price but its own. */
function discounted(costCentre: ServerRecord, percent = 0): ServerRecord {
  // Without a membership, percent is undefined and becomes 0, so the factor is 1. At 10 percent it
  // is 0.9, and totals of 200 and 220 become 180 and 198.
  const factor = costCentre['IsMembership'] ? 1 : 1 - percent / 100;
  const { TaxExc, TaxInc } = costCentre['Totals'];
  // Only the totals of the cost centre change. Its lines keep their full prices.
  return { ...costCentre, Totals: { TaxExc: TaxExc * factor, TaxInc: TaxInc * factor } };
}

export function toCostCentre(state: State, Id: number, department: ServerRecord, withImages = false): ServerRecord {
  const lines = state.salesLines.filter(({ CostCentre }) => CostCentre === Id);
  const of = (list: string) => {
    // Labour has a tax code of its own, and the other four lists share the one for items. It
    // applies to a line that names none itself.
    const taxCode = department[list === 'labors' ? 'LabourTaxRateID' : 'ItemTaxRateID'];
    return lines.filter(({ List }) => List === list).map(line => toLine(state, line, taxCode, withImages));
  };
  const lists = {
    Catalogs: of('catalogs'),
    Prebuilds: of('prebuilds'),
    Labors: of('labors'),
    OneOffs: of('oneOffs'),
    Memberships: of('memberships'),
  };
  return {
    Id,
    SetupCostCenterId: department['DepartmentID'],
    Name: department['DepartmentName'],
    Description: department['DepartmentNotes'],
    Type: department['IsOptional'] ? 'Optional' : 'Primary',
    IsMembership: department['IsMembership'],
    IsLocked: department['IsLocked'],
    IsLabourTimeMatched: department['IsLabourTimeMatched'],
    AlreadyInvoiced: department['AlreadyInvoiced'],
    ItemTaxCodeId: department['ItemTaxRateID'],
    LabourTaxCodeId: department['LabourTaxRateID'],
    Totals: adjust(sumOf(Object.values(lists).flat()), department),
    ...lists,
  };
}

export const sumOf = (lines: ServerRecord[]) => ({
  TaxExc: lines.reduce((sum, { Totals }) => sum + Totals.TaxExc, 0),
  TaxInc: lines.reduce((sum, { Totals }) => sum + Totals.TaxInc, 0),
});

/** The totals of a cost centre after its discount or fee in percent, or the fixed amount that replaces them. */
function adjust({ TaxExc, TaxInc }: ReturnType<typeof sumOf>, { DiscountFee = 0, SubTotal, TotalsInc }: ServerRecord) {
  // The ratio of the sums stands in for a tax rate, as the lines may be taxed differently: 200 and
  // 220 give 1.1. If the sum is 0, as without lines, 1 avoids dividing by it.
  const tax = TaxExc ? TaxInc / TaxExc : 1;
  // SubTotal goes before TotalsInc, and either before the percentage. For lines of 200 and 220, a
  // DiscountFee of 10 gives 180 and 198, and a TotalsInc of 165 gives 150 and 165. A negative
  // DiscountFee raises the price: -5 gives 210.
  const exc = SubTotal ?? (TotalsInc == null ? (TaxExc * (100 - DiscountFee)) / 100 : TotalsInc / tax);
  return { TaxExc: cents(exc), TaxInc: cents(TotalsInc ?? exc * tax) };
}

export const cents = (amount: number) => Math.round(amount * 100) / 100;

/** A priced line as it was sent, together with its item from the price book. `taxCode` is that of its cost centre. */
export function toLine(state: State, line: ServerRecord, taxCode?: number, withImages = false): ServerRecord {
  const { catalogue, catalogueImages, prebuilds, serviceFees, labourRates, memberships, taxCodes } = state;
  // A tenant may have been reset without some of the items that its lines name.
  const find = (records: ServerRecord[], id: number): ServerRecord => records.find(({ Id }) => Id === id) ?? {};
  const { Id, IsAddOnApplied = false, IsAutoCalculated = false, Total = { Qty: 1 } } = line;
  // With `||`, a code of 0 also gives way to that of the cost centre, and then to 1.
  const SalesTaxCode = line['SalesTaxCode'] || taxCode || 1;
  // Multiplying by 100 plus the rate yields cents, ready for rounding: 19.99 at a rate of 10 is
  // 2198.9, thus 21.99. An unknown code adds no tax.
  const taxed = (price: number) => Math.round(price * (100 + (find(taxCodes, SalesTaxCode)['Rate'] ?? 0))) / 100;
  // Tax is rounded per piece before multiplying, so three pieces at 21.99 come to 65.97. An item
  // that isn't found leaves the price undefined, which becomes 0. `more` is spread last so that a
  // case can replace a default, as catalogue items do with the regular price.
  const priced = (price = 0, more: ServerRecord) => {
    const SellPriceInc = taxed(price);
    return {
      Id,
      Qty: Total.Qty,
      SellPrice: price,
      SellPriceInc,
      RegularSellPrice: price,
      RegularSellPriceInc: SellPriceInc,
      SalesTaxCode,
      Totals: { TaxExc: Total.Qty * price, TaxInc: Total.Qty * SellPriceInc },
      ...more,
    };
  };
  switch (line['List']) {
    case 'catalogs': {
      const item = find(catalogue, line['StockItem']);
      // If no pictures are wanted or found, this is falsy and the item keeps whatever Attachments
      // it has.
      const images = withImages && find(catalogueImages, item['Id'])['Attachments'];
      const { TradePrice = 0, PricingTiers = [] } = item;
      // The add-on price is charged only if the line asks for it and this first price of the first
      // tier allows it. The regular price stays the trade price either way.
      const { AddOnPrice = 0, IsAddOnEnabled } = PricingTiers[0]?.Prices[0] ?? {};
      return priced(IsAddOnApplied && IsAddOnEnabled ? AddOnPrice : TradePrice, {
        RegularSellPrice: TradePrice,
        RegularSellPriceInc: taxed(TradePrice),
        AddOnSellPrice: AddOnPrice,
        AddOnSellPriceInc: taxed(AddOnPrice),
        IsAddOnApplied,
        EstimatedTime: Total.Qty * (item['EstimatedTime'] ?? 0),
        StockItem: { ...item, ...(images && { Attachments: images }) },
      });
    }
    case 'prebuilds': {
      // Service fees are sold through the same list. A prebuild wins if both hold the same id.
      const item = find([...prebuilds, ...serviceFees], line['PrebuildItem']);
      return priced(item['RegularSellPrice'], {
        IsAddOnApplied,
        IsServiceFee: item['IsServiceFee'],
        PrebuildItem: item,
      });
    }
    case 'labors': {
      const rate = find(labourRates, line['LaborType']);
      return priced(rate['SellRate'], { IsAutoCalculated, LaborTypeId: rate['Id'] });
    }
    case 'memberships': {
      const { Id: MembershipId, SellPrice, Discount } = find(memberships, line['MembershipId']);
      return priced(SellPrice, { MembershipId, Discount, SalesTaxCodeId: line['SalesTaxCodeId'] });
    }
    default: {
      const { Description, SellPrice, SellPriceInc, Type } = line;
      const rate = find(taxCodes, line['SalesTaxCode'] ?? 1)['Rate'] ?? 0;
      // Some lines give only the price with tax. The server then works out the price without it.
      const price = SellPriceInc === undefined ? SellPrice : (SellPriceInc * 100) / (100 + rate);
      return priced(price, { Description, IsMaterial: Type === 'Material' });
    }
  }
}
