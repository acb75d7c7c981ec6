/** The package brings no types of its own. */
declare module '@pendo/agent' {
  export interface Agent {
    teardown(): void;
  }
  export function initialize(options: object): Promise<Agent>;
}
