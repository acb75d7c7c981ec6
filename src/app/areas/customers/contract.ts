export const ContractStatus = { active: 0, removed: 1, expired: 2 } as const;

/** A contract of a customer or site, as the server sends it. */
export interface Contract {
  id: number;
  name: string;
  status: (typeof ContractStatus)[keyof typeof ContractStatus];
}
