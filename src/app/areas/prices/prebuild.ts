import { flag, listOf, model, modelOf, number, text } from '../../base/store/model';
import { sortedBy } from '../../base/store/sorted-by';
import { ItemAttachments } from './item-attachments';
import { PrebuildPart } from './prebuild-part';
import { PricingTierPrice } from './pricing-tier-price';

/** What a pre-build of the price book shares with the copy that a line of a cost centre keeps of it. */
export class Prebuild extends model(
  {
    tarVEXId: number('Id'),
    name: text('Name'),
    /** Rich text. */
    description: text('Description'),
    partNo: text('PartNo'),
    /** Whether the price is fixed. Neither material markup, tier price nor labour time then applies. */
    flatRate: flag('FlatRate'),
    salesTaxCodeId: number('SalesTaxCodeId'),
    /** The labour time of one unit, in hours. */
    time: number('Time'),
    /** Whether the labour time is priced by the labour lines of the cost centre, and not by the pre-build. */
    labourDefaultsTicked: flag('LabourDefaultsTicked'),
    materials: number('Materials'),
    materialsInc: number('MaterialsInc'),
    /** Whether the materials are priced at their cost and the project's material markup. */
    materialSellPriceDefaultsTicked: flag('MaterialSellPriceDefaultsTicked'),
    /** Whether the price is that of the project's pricing tier. */
    sellBasedOnBuildTicked: flag('SellBasedOnBuildTicked'),

    // The time and the prices of the variant with an add-on
    isAddonEnabled: flag('IsAddOnEnabled'),
    addonTime: number('AddOnTime'),
    addonLabour: number('AddOnLabour'),
    addonLabourInc: number('AddOnLabourInc'),
    addonLabourDefaultsTicked: flag('AddOnLabourDefaultsTicked'),
    addonMaterials: number('AddOnMaterials'),
    addonMaterialsInc: number('AddOnMaterialsInc'),
    addonMaterialSellPriceDefaultsTicked: flag('AddOnMaterialSellPriceDefaultsTicked'),
    addonSellPrice: number('AddOnSellPrice'),
    addonSellPriceInc: number('AddOnSellPriceInc'),
    addonSellBasedOnBuildTicked: flag('AddOnSellBasedOnBuildTicked'),

    parts: listOf('MaterialsUsed', PrebuildPart),
    pricingTiersPrice: listOf('PricingTiersPrice', PricingTierPrice),
    attachments: modelOf('Attachments', ItemAttachments),
  },
  'getParts',
) {
  getParts(): PrebuildPart[] {
    return sortedBy(this.parts, ['displayOrder']);
  }
}
