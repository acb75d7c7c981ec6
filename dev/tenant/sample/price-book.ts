import { withTax, type ServerRecord } from '../records.ts';

const EACH = 1;
const METRE = 2;

export const RETAIL = 1;
const BUILDERS = 2;

const CATALOGUE_GROUPS = [
  [601, 'Copper tube and fittings', 0],
  [602, 'Press fittings', 601],
  [603, 'Drainage', 0],
  [604, 'Valves', 0],
  [605, 'Taps and toilets', 0],
  [606, 'Hot water', 0],
  [607, 'Consumables', 0],
] as const;

const PREBUILD_GROUPS = [
  [651, 'Bathroom', 0],
  [652, 'Hot water', 0],
] as const;

// Each item: id, group, part number, name, other words that find it, buy price, trade price.
const ITEMS = [
  [3001, 601, 'CU-15', 'Copper tube 15 mm', 'pipe', 6.9, 10.4],
  [3002, 601, 'CU-20', 'Copper tube 20 mm', 'pipe', 10.2, 15.3],
  [3003, 602, 'PF-E15', 'Press elbow 15 mm, 90°', 'bend', 4.8, 8.2],
  [3004, 602, 'PF-T15', 'Press tee 15 mm', '', 6.6, 11.2],
  [3005, 602, 'PF-C15', 'Press coupling 15 mm', 'socket', 3.9, 6.7],
  [3006, 603, 'PVC-100', 'Drain pipe 100 mm', 'dwv sewer', 11.4, 17.5],
  [3007, 603, 'PVC-B100', 'Drain bend 100 mm, 88°', 'dwv elbow', 7.3, 12.4],
  [3008, 603, 'PVC-J100', 'Drain junction 100 mm, 45°', 'dwv branch', 12.8, 21.5],
  [3009, 603, 'FW-100', 'Floor waste grate 100 mm', 'drain cover', 14.5, 25],
  [3010, 604, 'BV-15', 'Ball valve 15 mm', 'stop cock', 9.6, 17.8],
  [3011, 604, 'BV-20', 'Ball valve 20 mm', 'stop cock', 13.2, 23.9],
  [3012, 604, 'MV-15', 'Mini stop valve 15 mm', 'cistern isolation', 6.4, 12.5],
  [3013, 604, 'TMV-15', 'Thermostatic mixing valve 15 mm', 'tempering', 118, 189],
  [3014, 605, 'BM-35', 'Basin mixer, chrome', 'tap', 79, 139],
  [3015, 605, 'SM-35', 'Shower mixer, chrome', 'tap', 72, 129],
  [3016, 605, 'JV-15', 'Tap washer 15 mm', 'jumper valve', 0.7, 2.5],
  [3017, 605, 'FH-450', 'Flexible hose 15 mm, 450 mm', 'braided', 7.1, 14.2],
  [3018, 605, 'CIV-15', 'Cistern inlet valve', 'toilet fill float', 18.4, 34],
  [3019, 605, 'COV-2', 'Cistern outlet valve, dual flush', 'toilet flush', 26.5, 48],
  [3020, 606, 'EHW-250', 'Electric hot water tank 250 l', 'heater', 890, 1240],
  [3021, 606, 'HP-270', 'Heat pump hot water 270 l', 'heater', 2650, 3490],
  [3022, 606, 'PTR-15', 'Relief valve 15 mm, 1000 kPa', 'temperature pressure', 31, 56],
  [3023, 606, 'ECV-15', 'Expansion control valve 15 mm', 'cold', 28, 51],
  [3024, 607, 'TST-12', 'Thread seal tape', 'teflon ptfe', 1.2, 3],
  [3025, 607, 'SIL-300', 'Silicone 300 ml, clear', 'sealant', 8.9, 16.5],
  [3026, 607, 'PC-15', 'Pipe clip 15 mm', 'saddle', 0.4, 1.1],
] as const;

/** The items that are sold by the metre, with the length of a whole piece. Part of a piece costs more per metre. */
const LENGTHS: Record<number, number> = { 3001: 6, 3002: 6, 3006: 3 };

const valve =
  '<path d="M6 28h36v10H6z" fill="#c9a227"/><circle cx="24" cy="33" r="9" fill="#b08d1e"/><path d="M22 12h4v14h-4z" fill="#777"/><path d="M12 8h24v5H12z" fill="#c62828"/>';
const mixer =
  '<path d="M18 18h10v24H18z" fill="#9aa5ad"/><path d="M24 20h18v6H24z" fill="#b8c2c9"/><path d="M14 9h20v6H14z" fill="#7d8991"/>';

/** Riverbend's price book: the catalogue, the pre-builds made from it, and the call-out fee. */
export function samplePriceBook() {
  const catalogue = ITEMS.map(([Id, ParentGroupId, PartNo, Name, SearchTerm, buy, trade], at): ServerRecord => {
    const length = LENGTHS[Id];
    return {
      Id,
      CompanyId: 0,
      Name,
      PartNo,
      ParentGroupId,
      SearchTerm,
      DisplayOrder: at + 1,
      Notes: '',
      Favourite: Id === 3010,
      EstimatedTime: 0,
      UOMId: length ? METRE : EACH,
      MinPackQty: 1,
      TradeSplitQty: length ?? 0,
      ...prices('TradePrice', trade),
      ...prices('SplitPrice', length ? trade * 1.25 : trade),
      ...prices('BuyTradePrice', buy),
      JobLevelSalePrice: withTax(trade),
      SupplierTradePrice: cents(buy),
      ...prices('BuySplitPrice', length ? buy * 1.25 : buy),
      PurchaseTaxCodeId: 1,
      SalesTaxCodeId: 1,
      Archived: false,
      IsAddOnEnabled: false,
      IsImageAvailable: Id === 3010 || Id === 3014,
      PricingTiers: [RETAIL, BUILDERS].map(tier => ({ Id: tier, Prices: [{ Qty: 0, Setting: 'Default Markup' }] })),
    };
  });

  /** A pre-build. Its price is the cost of the materials plus 40 %, and the hours of a plumber. */
  const prebuild = (
    Id: number,
    ParentGroupId: number,
    PartNo: string,
    Name: string,
    Time: number,
    parts: Record<number, number>,
  ): ServerRecord => {
    const MaterialsUsed = Object.entries(parts).map(([id, Qty], at) => {
      const item = catalogue.find(item => item['Id'] === Number(id))!;
      return { DisplayOrder: at + 1, Name: item['Name'], Qty, cost: item['BuyTradePrice'] * Qty };
    });
    const materials = MaterialsUsed.reduce((sum, { cost }) => sum + cost, 0);
    const price = materials * 1.4 + Time * 118;
    return {
      Id,
      CompanyId: 0,
      Name,
      PartNo,
      Description: '',
      Notes: '',
      ParentGroupId,
      DisplayOrder: Id,
      Time,
      ...prices('Materials', materials),
      ...prices('MaterialsMarkupValue', materials * 0.4),
      ...prices('Labour', Time * 62),
      ...prices('LabourMarkupValue', Time * 56),
      ...prices('RegularSellPrice', price),
      ...prices('Price', price),
      ProjectLevelSalePrice: withTax(price),
      SalesTaxCodeId: 1,
      FlatRate: false,
      Archived: false,
      Removed: false,
      IsServiceFee: false,
      DefaultServiceFee: 0,
      MaterialsUsed: MaterialsUsed.map(({ DisplayOrder, Name, Qty }) => ({ DisplayOrder, Name, Qty })),
      PricingTiersPrice: [
        { Id: RETAIL, PriceExc: cents(price), PriceInc: withTax(price) },
        { Id: BUILDERS, PriceExc: cents(price * 0.9), PriceInc: withTax(price * 0.9) },
      ],
    };
  };

  return {
    uoms: [
      { Id: EACH, Name: 'Each', CompanyId: 0, WholeNoOnly: true },
      { Id: METRE, Name: 'Metre', CompanyId: 0, WholeNoOnly: false },
    ],
    pricingTiers: [
      { Id: RETAIL, Name: 'Retail', PriceBased: 'Trade', Markup: 0, IsDefault: true },
      { Id: BUILDERS, Name: 'Builders', PriceBased: 'Cost', Markup: 35, IsDefault: false },
    ].map(tier => ({ ...tier, CompanyId: 0, IsArchived: false })),
    catalogueGroups: CATALOGUE_GROUPS.map(group),
    catalogue,
    catalogueImages: [image(3010, 'ball-valve.svg', valve), image(3014, 'basin-mixer.svg', mixer)],
    prebuildGroups: PREBUILD_GROUPS.map(group),
    prebuilds: [
      prebuild(3501, 651, 'PB-BM', 'Replace basin mixer', 1, { 3014: 1, 3017: 2, 3024: 1 }),
      prebuild(3502, 651, 'PB-CIS', 'Overhaul toilet cistern', 0.75, { 3018: 1, 3019: 1, 3012: 1 }),
      prebuild(3503, 652, 'PB-RV', 'Replace relief valve', 0.5, { 3022: 1, 3024: 1 }),
    ],
    prebuildImages: [image(3501, 'basin-mixer.svg', mixer)],
    serviceFees: [
      {
        ...prebuild(3601, 0, 'FEE', 'Call-out fee', 0, {}),
        ...prices('RegularSellPrice', 90),
        ...prices('Price', 90),
        ProjectLevelSalePrice: withTax(90),
        PricingTiersPrice: [],
        FlatRate: true,
        IsServiceFee: true,
        DefaultServiceFee: 3601,
      },
    ] as ServerRecord[],
  };
}

const group = ([Id, Name, ParentId]: readonly [number, string, number], at: number): ServerRecord => ({
  Id,
  CompanyId: 0,
  Name,
  ParentId,
  DisplayOrder: at + 1,
  Archived: false,
});

const cents = (amount: number) => Math.round(amount * 100) / 100;

/** The server gives each amount without tax and with it. */
const prices = (name: string, amount: number): ServerRecord => ({
  [name]: cents(amount),
  [`${name}Inc`]: withTax(amount),
});

const image = (Id: number, FileName: string, drawing: string): ServerRecord => ({
  Id,
  CompanyId: 0,
  Attachments: {
    Default: {
      Base64Content: btoa(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48">${drawing}</svg>`),
      FileName,
      FileType: 'image/svg+xml',
      Link: '',
      IsAttachment: true,
    },
  },
});
