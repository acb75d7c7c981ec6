import { Field } from '../../base/store/fields';
import { extended, flag, local, number, text, uuid } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { Prebuild } from './prebuild';

/** A build of materials and labour that is sold as one, or a service fee. */
export class PrebuildItem extends extended(Prebuild, {
  id: uuid(),
  companyId: number('CompanyId'),
  notes: text('Notes'),
  regularSellPrice: number('RegularSellPrice').as('RegularPrice'),
  regularSellPriceInc: number('RegularSellPriceInc').as('RegularPriceInc'),
  parentGroupTarVEXId: number('ParentGroupId'),
  displayOrder: number('DisplayOrder'),
  labour: number('Labour'),
  labourInc: number('LabourInc'),
  labourMarkupValue: number('LabourMarkupValue'),
  labourMarkupValueInc: number('LabourMarkupValueInc'),
  materialsMarkupValue: number('MaterialsMarkupValue'),
  materialsMarkupValueInc: number('MaterialsMarkupValueInc'),
  price: number('Price'),
  priceInc: number('PriceInc'),
  archived: flag('Archived'),
  removed: flag('Removed'),
  addonLabourMarkupValue: number('AddOnLabourMarkupValue'),
  addonLabourMarkupValueInc: number('AddOnLabourMarkupValueInc'),
  addonMaterialsMarkupValue: number('AddOnMaterialsMarkupValue'),
  addonMaterialsMarkupValueInc: number('AddOnMaterialsMarkupValueInc'),
  addonPrice: number('AddOnPrice'),
  addonPriceInc: number('AddOnPriceInc'),
  addonApplied: local(false),
  /** Whether this is a service fee. Stored records may lack this field. */
  isServiceFee: new Field('IsServiceFee', () => false, Boolean, Boolean),
  /** The server's id of this service fee if new customers get it. Otherwise 0. */
  defaultServiceFee: number('DefaultServiceFee'),
  projectLevelSalePrice: number('ProjectLevelSalePrice'),
  addonsPrice: number('AddonsPrice'),
  partName: local(''),
}) {
  override mapAPIData(record?: ServerRecord): void {
    super.mapAPIData(record);
    this.updatePartName();
  }

  updatePartName(): void {
    this.partName = [this.partNo, this.name].join(' ');
  }
}
