import { roundAmount } from '../../base/basics/money';

/**
 * The payment that is taken next. The amount and the percentage of what is due follow each other. A value that can't be
 * paid is corrected when the technician leaves its field.
 */
export class NextPayment {
  payingAmount = 0;
  payingAmountString = '';
  payingPercentage = 100;
  payingPercentageString = '100%';
  /** The finance charge in percent of the amount. It is added to the amount. */
  financeChargeRate = 0;

  constructor(
    /** The amount that is still to be paid on the invoice. */
    public totalAmount: number,
    private readonly currencyLabel: string,
  ) {
    this.payingAmount = totalAmount;
    this.payingAmountString = currencyLabel + totalAmount.toFixed(2);
  }

  get financeCharge(): number {
    return (this.payingAmount * this.financeChargeRate) / 100;
  }

  get totalWithFinanceCharge(): number {
    return toCents(this.payingAmount + this.financeCharge);
  }

  get isPossible(): boolean {
    const { payingAmount, payingPercentage, totalAmount } = this;
    return payingAmount > 0 && payingAmount <= totalAmount && payingPercentage > 0 && payingPercentage <= 100;
  }

  typePercentage(text: string): void {
    this.payingPercentageString = text;
    this.payingPercentage = this.read(text);
    this.setShare(Math.min(this.payingPercentage, 100));
  }

  leavePercentage(): void {
    const typed = this.read(this.payingPercentageString);
    const percentage = typed > 0 && typed <= 100 ? typed : 100;
    // An unchanged percentage leaves the amount alone: it may have been worked out from the amount, and is less exact.
    if (percentage !== this.payingPercentage) this.setShare(percentage);
    this.payingPercentage = percentage;
    this.payingPercentageString = `${percentage}%`;
  }

  enterPercentage(): void {
    this.payingPercentageString = this.payingPercentageString.replace('%', '');
  }

  typeAmount(text: string): void {
    this.payingAmountString = text;
    const typed = this.read(text);
    this.payingAmount = typed && Math.max(toCents(typed), 0.01);
    const percentage = toCents((100 * Math.min(this.payingAmount, this.totalAmount)) / this.totalAmount);
    this.payingPercentage = percentage || (typed ? 0.01 : 100);
    this.payingPercentageString = `${this.payingPercentage}%`;
  }

  leaveAmount(): void {
    const typed = toCents(this.read(this.payingAmountString));
    this.payingAmount = typed > 0 && typed <= this.totalAmount ? typed : this.totalAmount;
    this.payingAmountString = this.currencyLabel + this.payingAmount.toFixed(2);
  }

  enterAmount(): void {
    this.payingAmountString = this.payingAmountString.replace(this.currencyLabel, '');
  }

  /** Takes a received payment off what is due. A card payment that is answered late may be more than that. */
  receive(amount: number): void {
    this.totalAmount = Math.max(toCents(this.totalAmount - amount), 0);
    this.payingPercentage = 100;
    this.payingPercentageString = '100%';
    this.setShare(100);
  }

  private setShare(percentage: number): void {
    this.payingAmount = toCents((percentage * this.totalAmount) / 100);
    this.payingAmountString = this.currencyLabel + this.payingAmount;
  }

  /** Reads a typed number. Many number pads have a comma instead of the point. Either may also group thousands. */
  private read(text: string): number {
    const digits = text
      .replace(this.currencyLabel, '')
      .replace(/[^\d.,]/g, '')
      .replace(/[.,](?=\d{3}[.,])/g, '')
      .replace(/,(?=\d{0,2}$)/, '.')
      .replace(/,/g, '');
    return parseFloat(digits) || 0;
  }
}

/**
 * Rounds to cents, after rounding to eight decimals: the tiny errors of a calculation could otherwise turn half a cent
 * into less.
 */
const toCents = (amount: number): number => roundAmount(roundAmount(amount, 8));
