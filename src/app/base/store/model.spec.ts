import { Address } from '../../areas/customers/address';
import { Attachment } from '../../areas/files/attachment';
import { fromServer } from './from-server';
import { BaseModel, converted, extended, list, listOf, local, model, modelOf, number, text, uuid } from './model';
import { ServerRecord } from './server-record';

class Line extends model(
  {
    tarVEXId: number('Id'),
    qty: number('Qty'),
    price: number('Item.Price'),
    fees: list<number>('Fees'),
    total: local(0),
  },
  'setQty',
) {
  setQty(qty: number): void {
    this.qty = qty;
    this.total = this.fees.reduce((total, fee) => total + fee, qty * this.price);
  }
}

class LabourLine extends extended(Line, {
  rateId: converted('RateId', id => parseInt(id, 10) || null),
  walkOrder: number('WalkOrder').as('Walkorder', 'WalkOrder'),
  isTicked: local(false).notRestored(),
}) {}

class Order extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  name: text('Name', 'New'),
  address: modelOf('Address', Address),
  billing: modelOf('Billing', Address, null),
  lines: listOf('Lines', Line),
  note: local<string>(),
}) {
  override mapAPIData(record?: ServerRecord): void {
    super.mapAPIData(record);
    this.name = this.name && `${this.name}!`;
  }
}

const order = (record: ServerRecord) => fromServer(Order, record);

describe('a model', () => {
  it('takes defaults for missing members and for a text that is null', () => {
    expect(new Order()).toMatchObject({ tarVEXId: 0, name: 'New!', billing: null, lines: [], address: new Address() });
    expect([order({ Name: null }).name, new Order({ name: null }).name]).toEqual(['New!', 'New']);
    expect(order({ Address: null, Billing: {}, Lines: null })).toMatchObject({
      address: new Address(),
      billing: null,
      lines: [],
    });
    expect([fromServer(Line, { Fees: null }).fees, new Line({ fees: null }).fees]).toEqual([[], []]);
    expect(new Order().id).not.toBe(new Order().id);
  });

  it('maps nested records through its setters, and numbers that came as texts', () => {
    const { lines } = order({ Lines: [{ Id: 3, Qty: '2.00', Item: { Price: '5' } }] });
    expect(lines[0]).toBeInstanceOf(Line);
    expect(lines[0]).toMatchObject({ tarVEXId: 3, qty: 2, price: 5 });
    lines[0].setQty(4);
    expect(lines[0].total).toBe(20);
  });

  it('may extend another model', () => {
    const line = fromServer(LabourLine, { Id: 3, Item: { Price: 5 }, Fees: [1, 1], RateId: '12' });
    expect(line).toMatchObject({ tarVEXId: 3, rateId: 12, total: 0 });
    line.setQty(2);
    line.setWalkOrder(7);
    line.setIsTicked(true);
    const restored = new LabourLine(JSON.parse(JSON.stringify(line)));
    expect([restored.total, restored.getWalkorder(), restored.isTicked]).toEqual([12, 7, false]);
  });

  it('comes back from the store as it was', () => {
    const original = order({ Id: 7, Name: 'Boiler', Address: { City: 'Perth' }, Lines: [{ Qty: 1 }] });
    original.setNote('Ring the bell');
    const restored = new Order(JSON.parse(JSON.stringify(original)));
    expect(restored).toEqual(original);
    expect(restored.getAddress().getFullAddress()).toBe('Perth');
    expect(restored.lines[0]).toBeInstanceOf(Line);
  });

  it('answers to accessors of another name', () => {
    const attachment = new Attachment();
    attachment.setID(4);
    expect([attachment.getID(), attachment.getTarVEXId(), attachment.getURL()]).toEqual([4, 4, undefined]);
  });
});

describe('server records as plain data', () => {
  it('get lower camel case keys at every level', () => {
    const data = {
      Id: 1,
      ID: 2,
      IsPONumberRequired: true,
      StartDate: null,
      'tax-code': { HTMLText: ['a', { Id: 3 }] },
    };
    expect(new BaseModel().mapInterface(data)).toEqual({
      id: 2,
      isPoNumberRequired: true,
      startDate: null,
      taxCode: { htmlText: { 0: 'a', 1: { id: 3 } } },
    });
  });

  it('get new names for the keys that they have', () => {
    const data = { id: 1, name: 'Gold' };
    expect(new BaseModel().renameInterfaceKey(data, { id: 'tarVEXId', price: 'cost' })).toBe(data);
    expect(data).toEqual({ tarVEXId: 1, name: 'Gold' });
  });
});

it.each([
  [
    { address: '1 High St', city: 'Leeds', state: 'Other', otherState: 'York', postalCode: 'LS1', country: 'UK' },
    '1 High St, Leeds, York, LS1, UK',
  ],
  [{ city: 'Leeds', state: '', otherState: 'York' }, 'Leeds, York'],
  [{ city: 'Leeds', country: 'UK' }, 'Leeds'],
  [{}, ''],
])('an address %o reads "%s"', (parts, expected) => expect(new Address(parts).getFullAddress()).toBe(expected));
